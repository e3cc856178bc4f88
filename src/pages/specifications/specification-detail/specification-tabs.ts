/*
 * Decides which tabs a specification has. A fixed table lists them in the order of the bar with
 * their conditions, and a filter keeps those for which all conditions hold: the permission, the
 * type if one is named, and a connection if the tab needs one. The filter keeps no state, so
 * callers must ask again when one of these changes. The order of the table is the order on screen,
 * and the paths must match the child routes of the detail page.
 */
import {
  bookmarksOutline,
  clipboardOutline,
  documentOutline,
  hammerOutline,
  layersOutline,
  podiumOutline,
  readerOutline,
  ribbonOutline,
} from 'ionicons/icons';
import { SpecificationType, type Specification } from '../../../database/entities/specifications/specification';
import { Permission as P } from '../../../session/permission';
import type { RecordTab } from '../../../shared/pages/record-tabs.component';

/**
 * The permission is always asked for, while a type or `onlineOnly` that is left out sets no
 * condition.
 */
export interface SpecificationTab extends RecordTab {
  permission: P;
  /** Only a specification of this type has it. */
  type?: SpecificationType;
  /** Everything that it does needs the back end. */
  onlineOnly?: true;
}

/**
 * Puts the title under the common translation prefix, so 'buildingParts' becomes
 * 'specifications.tabs.buildingParts'. `more` is spread last and would therefore win over the
 * other values, the full title included.
 */
const tab = (path: string, title: string, icon: string, permission: P, more: Partial<SpecificationTab> = {}) => ({
  ...{ path, icon, permission },
  title: `specifications.tabs.${title}`,
  ...more,
});

// prettier-ignore
const TABS: SpecificationTab[] = [
  tab('', 'detail', clipboardOutline, P.APP_DEFAULT),
  tab('building-parts', 'buildingParts', podiumOutline, P.READ_BUILDING_PARTS_TAB_QUORVANE_APP),
  tab('sections', 'sections', bookmarksOutline, P.READ_SECTIONS_TAB_QUORVANE_APP),
  tab('surfaces', 'surfaces', layersOutline, P.READ_SURFACE_TAB_QUORVANE_APP),
  tab('maintenance-scheme', 'maintenanceScheme', hammerOutline, P.READ_MAINTENANCE_SCHEME_TAB_QUORVANE_APP, { type: SpecificationType.MAINTENANCE_SCHEME }),
  tab('nen2767', 'nen2767', readerOutline, P.READ_NEN_ITEMS_TAB_QUORVANE_APP, { type: SpecificationType.NEN }),
  tab('warranty', 'warranty', ribbonOutline, P.READ_WARRANTY_TAB_QUORVANE_APP, { type: SpecificationType.WARRANTY }),
  tab('reports', 'reports', documentOutline, P.READ_REPORTS_TAB_QUORVANE_APP, { onlineOnly: true }),
];

/** The tabs of a specification for this user, in the order of the bar. */
export const tabsOf = (
  specification: Specification,
  may: (permission: P) => boolean,
  isOnline: boolean,
): SpecificationTab[] =>
  TABS.filter(
    ({ permission, type, onlineOnly }) =>
      may(permission) && (!type || specification.hasType(type)) && (!onlineOnly || isOnline),
  );
