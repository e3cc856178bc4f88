import {
  appsOutline,
  barChartOutline,
  briefcaseOutline,
  businessOutline,
  calendarOutline,
  cartOutline,
  checkmarkCircle,
  clipboardOutline,
  documentTextOutline,
  homeOutline,
  mapOutline,
  peopleCircleOutline,
  peopleOutline,
  ribbonOutline,
  settingsOutline,
  storefrontOutline,
  timeOutline,
  trendingUpOutline,
} from 'ionicons/icons';
import { DefaultUrlSerializer, PRIMARY_OUTLET, type UrlSegmentGroup } from '@angular/router';
import { AppName } from '../core/app-state.service';
import type { User } from '../database/entities/users/user';
import { Permission as P } from '../session/permission';

/** What an entry can ask for besides permissions; the local data decides it. */
export interface MenuProperties {
  isManager: boolean;
}

export interface MenuItem {
  /** A translation key. */
  name: string;
  route: string;
  permissions: P[];
  /** Absent: all permissions are needed. */
  operation?: 'OR';
  /** Who has this property sees the entry without its permissions, too. */
  property?: keyof MenuProperties;
  icon: string;
}

export const TODO_LIST_ROUTE = '/sfa/todo-list';

const item = (name: string, route: string, icon: string, permissions: P[], more: Partial<MenuItem> = {}): MenuItem => ({
  name: `navigation.items.${name}`,
  route,
  icon,
  permissions,
  ...more,
});

const VISIT_DASHBOARD = [P.VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP, P.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP];

// prettier-ignore
export const SFA_MENU_ITEMS: MenuItem[] = [
  item('home.label', '/dashboard', homeOutline, [P.APP_DEFAULT]),
  item('visitDashboard.label', '/sfa-talu/visit-plan-dashboard', mapOutline, VISIT_DASHBOARD, { operation: 'OR' }),
  item('orderDashboard.label', '/sfa-talu/order-dashboard', barChartOutline, [P.ORDERING_DASHBOARD_PELLIX_SFA_APP]),
  item('agenda.label', '/sfa-talu/agenda', calendarOutline, [P.AGENDA_PELLIX_SFA_APP]),
  item('accountsTalu.label', '/sfa-talu/my-accounts', businessOutline, [P.ACCOUNT_MANAGEMENT_PELLIX_SFA_APP]),
  item('order.label', '/sfa-talu/order-list', cartOutline, [P.ORDERING_PELLIX_SFA_APP]),
  item('myVisitPlans.label', '/sfa-talu/my-visit-plans', clipboardOutline, [P.VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP]),
  item('myTeamsVisitPlans.label', '/sfa-talu/my-teams-visit-plans', peopleCircleOutline, [], { property: 'isManager' }),
  item('workdayInformation.label', '/sfa-talu/workday-information', timeOutline, [P.READ_WORKDAY_INFORMATION]),
  item('settings.label', '/settings', settingsOutline, [P.APP_DEFAULT]),
];

// prettier-ignore
export const QVN_MENU_ITEMS: MenuItem[] = [
  item('dashboard.label', '/dashboard', homeOutline, [P.APP_DEFAULT]),
  item('projects.label', '/projects', briefcaseOutline, [P.PROJECT_MANAGEMENT_QUORVANE_APP]),
  item('specifications.label', '/specifications', documentTextOutline, [P.SPECIFICATION_MANAGEMENT_QUORVANE_APP]),
  item('activities.label', '/activities', calendarOutline, [P.ACTIVITIES_QUORVANE_APP]),
  item('accounts.label', '/accounts', businessOutline, [P.ACCOUNT_MANAGEMENT_QUORVANE_APP]),
  item('coatings.subitems.contacts', '/contacts', peopleOutline, [P.CONTACT_MANAGEMENT_QUORVANE_APP]),
  item('coatings.subitems.opportunities', '/opportunities', trendingUpOutline, [P.ACCOUNT_OPPORTUNITIES_MANAGEMENT_QUORVANE_APP]),
  item('storeList.label', '/sfa/store-list', storefrontOutline, [P.STORE_ACCOUNT_MANAGEMENT_PELLIX_SFA_APP]),
  item('visitPlanTemplates.label', '/sfa/template-list', appsOutline, [P.VISIT_PLAN_TEMPLATE_MANAGEMENT_PELLIX_SFA_APP]),
  item('todoList.label', TODO_LIST_ROUTE, checkmarkCircle, [P.TODO_LIST_PELLIX_SFA_APP]),
  item('retailStandard.label', '/sfa/retail-standard', ribbonOutline, [P.RETAIL_STANDARD_PELLIX_SFA_APP]),
  item('settings.label', '/settings', settingsOutline, [P.APP_DEFAULT]),
];

export const menuItemsOf = (edition: AppName) => (edition === AppName.SFA ? SFA_MENU_ITEMS : QVN_MENU_ITEMS);

export const isVisible = (item: MenuItem, user: User, properties: MenuProperties) =>
  user.hasPermissions(item.permissions, item.operation) || (!!item.property && properties[item.property]);

export const isWithin = (path: string, item: MenuItem) => path === item.route || path.startsWith(`${item.route}/`);

/** The path that the router finds in an address, which can write the same one in many ways. */
function pathOf(address: string): string {
  const names = ({ segments, children }: UrlSegmentGroup): string[] => [
    ...segments.map(({ path }) => path),
    ...(children[PRIMARY_OUTLET] ? names(children[PRIMARY_OUTLET]) : []),
  ];
  return `/${names(new DefaultUrlSerializer().parse(address).root).join('/')}`;
}

/** An address may be older than the user's rights, or come from the other edition. */
export function mayOpen(address: string, edition: AppName, user: User, properties: MenuProperties): boolean {
  const path = pathOf(address);
  const entry = menuItemsOf(edition).find((item) => isWithin(path, item));
  if (entry) return isVisible(entry, user, properties);
  return ![...SFA_MENU_ITEMS, ...QVN_MENU_ITEMS].some((item) => isWithin(path, item));
}
