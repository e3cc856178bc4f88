import { describe, expect, it } from 'vitest';
import english from '../../../public/assets/i18n/en.json';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { AppName } from '../../core/app-state.service';
import type { BaseLocalModelService } from '../../database/base-local-model.service';
import { User, UserBusinessArea } from '../../database/entities/users/user';
import type { PlainEntity } from '../../database/entity';
import { entityClassOf } from '../../database/tables';
import { Permission } from '../../session/permission';
import { MODEL_SERVICES, ModelServices, type ServiceName } from '../../services/model-services';
import { firstModels, fullSteps, isOnlyRead, modelsOf, sendersOf } from './editions';
import { RESYNC_GROUPS } from './pellix-sfa-first';
import type { Step } from './step';

const {
  ACTIVITIES_QUORVANE_APP: ACTIVITIES,
  ORDERING_PELLIX_QUORVANE_APP: QUORVANE_ORDERING,
  ORDERING_PELLIX_SFA_APP: ORDERING,
  ORDER_USE_PRICING_RULES_PELLIX_SFA_APP: PRICING,
  VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP: PLANNING,
  VISIT_PLANNING_MANAGEMENT_QUORVANE_APP: STORE_PLANNING,
  VISIT_PLAN_APPROVAL_PELLIX_SFA_APP: APPROVAL,
  VISIT_PLAN_APPROVAL_QUORVANE_APP: STORE_APPROVAL,
} = Permission;
const { QVN, SFA } = AppName;

function user(permissions: Permission[], { area = UserBusinessArea.DECO, role = 'NL_DEFAULT' } = {}) {
  return new User({
    username: 'ann',
    business_area: area,
    roles: { data: [role] },
    permissions: { data: permissions },
  });
}
const COATINGS = { area: UserBusinessArea.COATINGS };
const everything = user(Object.values(Permission), COATINGS);

describe('the steps of a full synchronisation', () => {
  it.each<{ who: string; edition: AppName; of: User; has: Step[]; lacks: Step[] }>([
    {
      who: 'activities',
      edition: QVN,
      of: user([ACTIVITIES]),
      has: ['MyVisitsService two-way', 'SurveyAnswerService two-way'],
      lacks: ['DirectOrderService two-way', 'StoreVisitService two-way', 'TaskService two-way'],
    },
    {
      who: 'everything',
      edition: QVN,
      of: everything,
      has: [
        'SpecificationService two-way',
        'MyVisitsService two-way',
        'DirectOrderService two-way',
        'CaseService two-way',
        'StoreVisitService two-way',
        'AccountContactService two-way',
        'ProductGroupService one-way',
      ],
      lacks: ['WorkdayInformationService one-way'],
    },
    {
      who: 'who plans visits to stores',
      edition: QVN,
      of: user([STORE_PLANNING]),
      has: ['StoreVisitService two-way', 'VisitPlanService two-way'],
      lacks: ['MyVisitsService two-way', 'ProductService one-way'],
    },
    {
      who: 'who approves them',
      edition: QVN,
      of: user([STORE_APPROVAL]),
      has: ['StoreVisitService two-way', 'ApprovalService two-way'],
      lacks: ['MyVisitsService two-way', 'ProductService one-way'],
    },
    {
      who: 'orders with pricing rules',
      edition: SFA,
      of: user([ORDERING, PRICING]),
      has: ['MyAccountsService one-way', 'DirectOrderService one-way', 'PricingRuleService one-way'],
      lacks: ['VisitPlanService one-way', 'DistributorStockService one-way'],
    },
    {
      who: 'pricing rules without orders',
      edition: SFA,
      of: user([PLANNING, PRICING]),
      has: ['MyAccountsService one-way', 'VisitPlanService one-way'],
      lacks: ['DirectOrderService one-way', 'PricingRuleService one-way'],
    },
  ])('are those of what the user does: $who in $edition', ({ edition, of, has, lacks }) => {
    const steps = fullSteps(of, edition);
    expect(steps).toEqual(expect.arrayContaining(has));
    expect(steps.filter((step) => lacks.includes(step as Step))).toEqual([]);
  });

  it('are none for who may do nothing', () => {
    expect(fullSteps(user([]), QVN)).toEqual([]);
  });

  it('depend on what the user does in a step', () => {
    expect(fullSteps(user([APPROVAL]), SFA)).toContain('VisitService one-way');
    expect(fullSteps(user([PLANNING]), SFA)).toContain('MyVisitsService one-way');
    const answers = (role: string) => {
      const steps = fullSteps(user([STORE_PLANNING], { role }), QVN);
      return steps.filter((step) => typeof step !== 'string' || step.startsWith('StoreSurveyAnswerService'));
    };
    expect(answers('NL_DEFAULT')).toEqual([
      { skip: 'SKIP checkForSurveyAnswerAttachmentUpdates, user is a manager' },
      'StoreSurveyAnswerService one-way',
    ]);
    expect(answers('CRM_APP_VISIT_PLAN')).toEqual([
      'StoreSurveyAnswerService checkForSurveyAnswerAttachmentUpdatesP()',
      'StoreSurveyAnswerService two-way',
    ]);
  });

  it('cannot be told without an edition', () => {
    expect(() => fullSteps(everything, '' as AppName)).toThrow('edition');
    expect(() => firstModels(everything, '' as AppName)).toThrow('edition');
  });
});

it('reads every model of the first synchronisation before the steps that need them', () => {
  const { models, closing } = firstModels(user([ORDERING]), SFA);
  expect(models).toEqual(expect.arrayContaining(['MyAccountsService', 'DirectOrderService', 'ProductService']));
  expect(models).not.toContain('VisitPlanService');
  expect(closing).toContain('DirectOrderApprovalService one-way');
});

it('reads what customers pay before what is sold', () => {
  const { models } = firstModels(user([ORDERING, PRICING]), SFA);
  expect(models.indexOf('PricelistService')).toBeGreaterThan(models.indexOf('PricingRuleService'));
});

it('downloads again what the user has of a section', () => {
  const again = (type: string, ...permissions: Permission[]) => modelsOf(RESYNC_GROUPS[type]!, user(permissions));
  const orders = again('orders-sync', ORDERING, PRICING);
  expect(orders.models).toEqual(expect.arrayContaining(['DirectOrderService', 'PricingRuleService']));
  expect(orders.models).not.toContain('SalesPromoContractService');
  const accounts = again('accounts-sync', PLANNING);
  expect(accounts.models).toContain('MyAccountsService');
  expect(accounts.models).not.toContain('AccountGroupService');
  expect(accounts.closing).toContain('SurveyAnswerAttachmentService one-way');
  const visits = again('visits-sync', ORDERING);
  expect(visits.models).toEqual([]);
  expect(visits.closing).toContain('CalendarEventService deleteEventsWithoutVisits()');
});

it('knows whose edits leave with the full synchronisation', () => {
  expect(sendersOf('contacts', user([STORE_PLANNING]), QVN)).toEqual(['AccountContactService']);
  expect(sendersOf('contacts', user([QUORVANE_ORDERING], COATINGS), QVN)).toEqual([]);
  expect(sendersOf('contacts', user([PLANNING, ORDERING]), SFA)).toEqual([]);
  // Not sent by his synchronisation, but his to send.
  expect(isOnlyRead('contacts', user([QUORVANE_ORDERING], COATINGS), QVN)).toBe(false);
  const manager = user([STORE_APPROVAL]);
  expect(isOnlyRead('survey_responses', manager, QVN)).toBe(true);
  expect(isOnlyRead('survey_responses', Object.assign(manager, { roles: null }), QVN)).toBe(false);
});

it('names the table that each service fills, which users can read in messages', async () => {
  const services = createInjector(platformProviders()).get(ModelServices);
  for (const [name, { table }] of Object.entries(MODEL_SERVICES)) {
    expect(() => entityClassOf(table), name).not.toThrow();
    const service = (await services.find(name as ServiceName)) as unknown as BaseLocalModelService<PlainEntity>;
    expect([name, service.getTableName()]).toEqual([name, table]);
    expect(english.models).toHaveProperty(table);
  }
});
