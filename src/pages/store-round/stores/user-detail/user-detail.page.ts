/*
 * Shows the record of the logged user in a single card that can't be edited. The session supplies
 * just the uuid; the record itself is loaded through `UserService`, together with region, language
 * and manager. The editor holds the loaded record, and the card's fields turn it into text.
 */
import { ChangeDetectionStrategy, Component, effect, inject, untracked } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { User } from '../../../../database/entities/users/user';
import { joinById } from '../../../../database/where-query';
import { UserService } from '../../../../services/users/user.service';
import { CurrentUser } from '../../../../session/current-user';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../../shared/pages/record-editor';
import type { RecordCard, RecordField } from '../../../../shared/pages/record-field';
import { RecordPageComponent } from '../../../../shared/pages/record-page.component';

/** What the back end knows of the logged user. */
@Component({
  selector: 'app-user-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RecordCardsComponent, RecordPageComponent],
  template: `<app-record-page title="userDetail.label" [editor]="editor">
    <app-record-cards [editor]="editor" [cards]="cards" />
  </app-record-page>`,
})
export class UserDetailPage {
  private readonly texts = inject(TranslateService);

  /**
   * The user refers to region, language and manager by id. These joins supply the keys and the
   * name that the fields below show.
   */
  protected readonly editor = recordEditor({
    service: inject(UserService),
    relations: [...joinById('std_list_items', ['region', 'language']), ...joinById('users', ['manager'])],
    readonly: () => true,
  });
  protected readonly cards: RecordCard<User>[] = [
    {
      fields: [
        this.field('firstName', 'firstname'),
        this.field('lastName', 'lastname'),
        this.field('username', 'username'),
        this.field('position', 'position'),
        this.field('region', 'region_i18n_key', { text: ({ region_i18n_key: key }) => this.inWords(key) }),
        this.field('province', 'province'),
        this.field('city', 'city'),
        this.field('phoneNumber', 'phoneno1'),
        this.field('language', 'language_i18n_key', { text: ({ language_i18n_key: key }) => this.inWords(key) }),
        this.field('manager', 'manager_fullname'),
      ],
    },
  ];

  constructor() {
    // `user` is taken off the session object and called on its own, so it must not rely on `this`.
    const { user } = inject(CurrentUser);
    // Follows the session: when the user's uuid changes, the record is loaded again. While nobody
    // is logged in, `load` gets undefined. The load is untracked so that signals read inside it
    // can't start this effect again.
    effect(() => {
      const uuid = user()?.uuid;
      untracked(() => void this.editor.load(uuid));
    });
  }

  /**
   * `more` comes last and so wins over the defaults. Being a method, this is already available
   * while `cards` is initialized.
   */
  private field(label: string, name: keyof User & string, more: Partial<RecordField<User>> = {}): RecordField<User> {
    return { label: `userDetail.form.${label}`, name, empty: 'common.na', ...more };
  }

  /**
   * A user without a region or language has no key; the result is then an empty text, and the
   * translator isn't asked.
   */
  private inWords(key: string | null | undefined): string {
    return key ? (this.texts.instant(key) as string) : '';
  }
}
