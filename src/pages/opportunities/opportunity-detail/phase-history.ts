/*
 * Describes the list of phases that an opportunity went through, for a related-list component to
 * draw. The owner's id is passed to the service, which reads the rows.
 */
import { inject } from '@angular/core';
import type { AccountOpportunityPhase } from '../../../database/entities/accounts/account-opportunity-phase';
import { AccountOpportunityPhaseService } from '../../../services/accounts/account-opportunity-phase.service';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { shownText } from '../../../shared/pages/field-value';

/** When an opportunity, named by its id, entered which phase. */
export function phaseHistory(): RelatedList<number, AccountOpportunityPhase> {
  // Makes the function usable only in an injection context, such as a field initialiser.
  const service = inject(AccountOpportunityPhaseService);
  return {
    title: 'accountOpportunityPhases.label',
    empty: 'accountOpportunityPhases.empty',
    columns: [
      { label: 'accountOpportunityPhases.phase', width: 1, value: ({ phase_value }) => phase_value },
      {
        label: 'accountOpportunityPhases.startDate',
        width: 1,
        // The || also replaces an empty text, which ?? would let through.
        value: ({ created_at }) => shownText('time', created_at) || 'N/A',
        phone: 'end',
      },
    ],
    service,
    read: (id) => service.history(id),
  };
}
