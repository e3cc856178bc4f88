/*
 * Supplies the template of the page with the open specification, its card definitions and a few
 * imported constants. The class changes no data itself: the record lives in the injected
 * OpenSpecification, and the approval badge is derived from it together with the user's
 * permissions. A new record in that service therefore reaches the badge without a call from here.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { businessOutline } from 'ionicons/icons';
import { SpecificationAttachmentType } from '../../../database/entities/system/attachment';
import { CurrentUser } from '../../../session/current-user';
import { HasPermissionDirective } from '../../../session/has-permission.directive';
import { Permission } from '../../../session/permission';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { ListItemWords } from '../../../shared/pipes/list-item-words';
import { specificationBadge } from '../../../shared/ui/approval-tone';
import { CardComponent } from '../../../shared/ui/card.component';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FieldsComponent } from '../../../shared/ui/fields.component';
import { OpenSpecification } from '../open-specification';
import { generalCards } from './general-cards';
import { SpecificationPictureComponent } from './specification-picture.component';

/** The first tab of a specification: which building it is about, for whom and until when. */
@Component({
  selector: 'page-general-data',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    FieldComponent,
    FieldsComponent,
    HasPermissionDirective,
    RecordCardsComponent,
    RecordPageComponent,
    SpecificationPictureComponent,
    TranslatePipe,
  ],
  templateUrl: './general-data.page.html',
  styleUrl: './general-data.page.scss',
})
export class GeneralDataPage {
  private readonly user = inject(CurrentUser);

  protected readonly words = inject(ListItemWords);
  protected readonly open = inject(OpenSpecification);
  protected readonly cards = generalCards();
  /**
   * A template can name only members of its class, so the imported constants it needs are handed
   * over as fields.
   */
  protected readonly permissions = Permission;
  protected readonly pictures = SpecificationAttachmentType;
  protected readonly building = businessOutline;

  /**
   * Undefined while there is no specification, and also for a user without the permission to
   * request its approval.
   */
  protected readonly approval = computed(() => {
    const specification = this.open.specification();
    const isFollowed = this.user.may(Permission.REQUEST_SPECIFICATION_APPROVAL_QUORVANE_APP);
    // The specification is tested first, so `specificationBadge` is called with a record and not
    // with undefined.
    return specification && isFollowed ? specificationBadge(specification) : undefined;
  });
}
