import { AccountOpportunityPhaseId as Id } from '../../../database/entities/accounts/account-opportunity-phase';

export interface Phase {
  id: Id;
  /** A translation key. */
  label: string;
  /** How likely a deal is once it got here, in percent. */
  probability: number;
}

const phase = (id: Id, name: string, probability: number): Phase => ({
  id,
  label: `accountOpportunityPhases.phases.${name}`,
  probability,
});

export const PHASES: readonly Phase[] = [
  phase(Id.IDENTIFICATION, 'identification', 0),
  phase(Id.VALIDATION, 'validation', 10),
  phase(Id.ANALYZE, 'analyze', 25),
  phase(Id.PROPOSAL, 'proposal', 50),
  phase(Id.COMMITMENT, 'commitment', 80),
  phase(Id.IMPLEMENTATION, 'implementation', 90),
  phase(Id.SUPPORT, 'support', 100),
];
