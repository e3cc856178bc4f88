import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

/** In the order that an opportunity goes through them. */
export enum AccountOpportunityPhaseId {
  IDENTIFICATION = 7210001,
  VALIDATION = 7210002,
  ANALYZE = 7210003,
  PROPOSAL = 7210004,
  COMMITMENT = 7210005,
  IMPLEMENTATION = 7210006,
  SUPPORT = 7210007,
}

export const accountOpportunityPhases = syncableTable(
  'account_opportunity_phases',
  {
    account_opportunity_id: integer().notNull(),
    phase_id: integer().notNull(),
  },
  ['account_opportunity_id'],
);

/** One row for each time an opportunity entered a phase. */
export class AccountOpportunityPhase extends entity(accountOpportunityPhases) {
  declare phase_value?: string | null;
}
