import { describe, expect, it } from 'vitest';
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
  it.each([
    { who: 'nobody in particular', edition: QVN, of: user([]), count: 0 },
    { who: 'activities', edition: QVN, of: user([ACTIVITIES]), count: 21 },
    { who: 'everything', edition: QVN, of: everything, count: 85 },
    { who: 'who plans visits to stores', edition: QVN, of: user([STORE_PLANNING]), count: 22 },
    { who: 'who approves them', edition: QVN, of: user([STORE_APPROVAL]), count: 22 },
    { who: 'orders with pricing rules', edition: SFA, of: user([ORDERING, PRICING]), count: 31 },
    { who: 'pricing rules without orders', edition: SFA, of: user([PLANNING, PRICING]), count: 24 },
  ])('$who: $count in $edition', ({ edition, of, count }) => {
    expect(fullSteps(of, edition)).toHaveLength(count);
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

  it('cannot be told without roles or an edition', () => {
    expect(() => fullSteps(new User({ username: 'ann' }), QVN)).toThrow('roles');
    expect(() => fullSteps(everything, '' as AppName)).toThrow('edition');
    expect(() => firstModels(everything, '' as AppName)).toThrow('edition');
  });
});

it('reads every model of the first synchronisation before the steps that need them', () => {
  const { models, closing } = firstModels(user([ORDERING]), SFA);
  expect([models.length, closing]).toEqual([26, ['DirectOrderApprovalService one-way']]);
});

it.each([
  { type: 'orders-sync', of: user([ORDERING, PRICING]), models: 22, closing: 1 },
  { type: 'visits-sync', of: user([ORDERING]), models: 0, closing: 1 },
  { type: 'accounts-sync', of: user([PLANNING]), models: 10, closing: 1 },
])('downloads $models models again for $type', ({ type, of, models, closing }) => {
  const group = modelsOf(RESYNC_GROUPS[type]!, of);
  expect([group.models.length, group.closing.length]).toEqual([models, closing]);
});

it('knows whose edits leave with the full synchronisation', () => {
  expect(sendersOf('contacts', user([STORE_PLANNING]), QVN)).toEqual(['AccountContactService']);
  expect(sendersOf('contacts', user([QUORVANE_ORDERING], COATINGS), QVN)).toEqual([]);
  expect(sendersOf('contacts', user([PLANNING, ORDERING]), SFA)).toEqual([]);
  // Not sent by his synchronisation, but his to send.
  expect(isOnlyRead('contacts', user([QUORVANE_ORDERING], COATINGS), QVN)).toBe(false);
});

it('names the table that each service fills', async () => {
  const services = createInjector(platformProviders()).get(ModelServices);
  for (const [name, { table }] of Object.entries(MODEL_SERVICES)) {
    expect(() => entityClassOf(table), name).not.toThrow();
    const service = (await services.find(name as ServiceName)) as unknown as BaseLocalModelService<PlainEntity>;
    expect([name, service.getTableName()]).toEqual([name, table]);
  }
});
