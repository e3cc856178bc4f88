/*
 * Lets the user choose a unit type from a list and closes with its name, id and uuid, or with
 * nothing when the list is closed without a choice.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { UnitType } from '../../../database/entities/products/unit-type';
import { UnitTypeService } from '../../../services/products/unit-type.service';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { namesOf } from '../../../shared/pickers/names-of';
import { closeOwnModal } from '../../../shared/pickers/own-modal';

export interface UnitTypeChoice {
  unit_type_name: string | null;
  /**
   * May be null, unlike the uuid, so a caller can't rely on the id alone to identify the choice.
   */
  unit_type_id: number | null;
  unit_type_uuid: string;
}

@Component({
  selector: 'page-unit-type-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="unitTypes.label"
    [list]="names.list"
    [columns]="names.columns"
    [open]="choose"
    (closed)="close()"
  />`,
})
export class UnitTypeSelectListModal {
  readonly close = closeOwnModal<UnitTypeChoice>();

  /**
   * An arrow function, because the template hands it to the list as a value and `this` must still
   * be the modal when a row calls it.
   */
  protected readonly choose = ({ name, id, uuid }: UnitType) =>
    this.close({ unit_type_name: name, unit_type_id: id, unit_type_uuid: uuid });
  protected readonly names = namesOf(inject(UnitTypeService));
}
