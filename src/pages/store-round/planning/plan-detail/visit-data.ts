import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { UtilityService } from '../../../../core/utility.service';
import type { Visit } from '../../../../database/entities/visits/visit';
import { SalesRepDataService } from '../../../../jobs/sales-rep-data.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { singleAction } from '../../../../shared/ui/single-action';

const GROUP = 'requestVisitSalesRepData';
type PlannedVisit = Pick<Visit, 'id' | 'uuid' | 'updated_at'>;

/** Lets a manager into a visit once what was recorded at it is on his device. For field initialisers. */
export function visitData() {
  const confirm = inject(ConfirmService);
  const data = inject(SalesRepDataService);
  const router = inject(Router);
  const utility = inject(UtilityService);
  const tell = (message: string) => utility.presentI18nToast({ key: `visits.message.info.${GROUP}.${message}` });

  const request = async ({ id }: PlannedVisit) => {
    // What the back end does not know has no data there.
    if (!id) return tell('notSynchronised');
    await data.ask(id);
    tell('requested');
  };
  const open = async (visit: PlannedVisit) => {
    const state = visit.id ? await data.stateOf(visit.id, visit.updated_at) : 'missing';
    // The open visit shows what is new as soon as it comes.
    if (state === 'outdated') await request(visit);
    if (state === 'here' || state === 'outdated')
      await router.navigate(['/sfa/visit-execution/visit-detail', visit.uuid]);
    else if (state === 'asked') tell('alreadyRequested');
    else if (!visit.id || (await confirm.askFor(`visits.message.dialog.${GROUP}`))) await request(visit);
  };
  const opening = singleAction(open, 'visit-plan-detail');
  const requesting = singleAction(request, 'visit-plan-detail');
  return {
    open: (visit: PlannedVisit) => void opening.start(visit),
    /** Again, also where the data is here already. */
    request: (visit: PlannedVisit) => void requesting.start(visit),
  };
}
