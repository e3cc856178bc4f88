/*
 * Shows a name as a heading above its text, or a field for the name above the editor. It keeps
 * neither value itself: each change goes out through an output, and the parent has to hand the new
 * value back in through the input.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { FieldComponent } from '../../../shared/ui/field.component';
import { RichTextComponent } from './rich-text.component';

/** A formatted text under its name, to read or to edit. */
@Component({
  selector: 'app-named-text',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FieldComponent, IonInput, RichTextComponent],
  template: `@if (readonly()) {
      <h2>{{ name() }}</h2>
      <app-rich-text readonly [value]="text() ?? ''" />
    } @else {
      <app-field [label]="label()" [required]="required()" [missing]="missing()">
        <ion-input
          autocomplete="on"
          autocorrect="on"
          [value]="name()"
          (ionInput)="nameChange.emit($event.detail.value ?? '')"
        />
      </app-field>
      <app-rich-text [label]="name() ?? ''" [value]="text() ?? ''" (valueChange)="textChange.emit($event)" />
    }`,
  styles: `
    h2 {
      margin: 0 0 12px;
      font-size: 1.125rem;
      font-weight: 650;
    }
    app-field {
      margin-bottom: 24px;
    }
  `,
})
export class NamedTextComponent {
  /**
   * While editing, it also labels the editor of the text, with an empty label for null.
   */
  readonly name = input<string | null>();
  readonly text = input<string | null>();
  /** Of the field with the name, by translation key. */
  readonly label = input('sections.form.name');
  readonly required = input(false, { transform: booleanAttribute });
  /** A save was refused because it has no name. */
  readonly missing = input(false, { transform: booleanAttribute });
  /**
   * The bare attribute is enough: `booleanAttribute` makes true of the empty string that it
   * passes.
   */
  readonly readonly = input(false, { transform: booleanAttribute });
  /**
   * An emptied field gives an empty string, not null.
   */
  readonly nameChange = output<string>();
  readonly textChange = output<string | null>();
}
