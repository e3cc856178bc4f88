import { AccountSalesRegion } from '../../src/database/entities/accounts/account';
import { list, numbered } from './standard-list';

/** Regions of sales beside those that the app's rules know. */
export const REGIONS = {
  RANDSTAD: 50411,
  SOUTH: 50412,
  FLANDERS: 50413,
  NORTH_ENGLAND: 50414,
  HUNGARY: 50415,
  POLAND: 50416,
};

/** Projects and specifications. */
export const PROJECT_LISTS = [
  list('SelectionProjectRegionOfSales', {
    [AccountSalesRegion.UPPER_NORTH]: 'Upper North',
    [AccountSalesRegion.KOLKATA_AND_NENB]: 'Kolkata and NENB',
    [AccountSalesRegion.ROBBJ]: 'ROBBJ',
    [AccountSalesRegion.MAHARASHTRA_AND_GOA]: 'Maharashtra and Goa',
    [AccountSalesRegion.TAMIL_NADU]: 'Tamil Nadu',
    [AccountSalesRegion.KARNATAKA_AND_KERALA]: 'Karnataka and Kerala',
    [AccountSalesRegion.DELHI_AND_RAJASTHAN]: 'Delhi and Rajasthan',
    [AccountSalesRegion.UP_UNITED]: 'UP United',
    [AccountSalesRegion.MPCGO]: 'MPCGO',
    [AccountSalesRegion.GUJARAT_AND_APT]: 'Gujarat and APT',
    [REGIONS.RANDSTAD]: 'Randstad',
    [REGIONS.SOUTH]: 'South Netherlands',
    [REGIONS.FLANDERS]: 'Flanders',
    [REGIONS.NORTH_ENGLAND]: 'North of England',
    [REGIONS.HUNGARY]: 'Hungary',
    [REGIONS.POLAND]: 'Poland',
  }),
  numbered('SelectionProjectStatus', 510001, ['Lead', 'Tender', 'Planned', 'In progress', 'Completed', 'Lost']),
  numbered('SelectionProjectType', 520001, ['New construction', 'Renovation', 'Maintenance', 'Transformation']),
  numbered('SelectionProjectFunding', 530001, ['Public', 'Private', 'Public-private']),
  numbered('SelectionProjectIndustrySector', 540001, [
    'Housing',
    'Offices',
    'Education',
    'Health care',
    'Hotels',
    'Infrastructure',
    'Sports and leisure',
  ]),
  numbered('SelectionProjectPaintLifecycle', 550001, ['First paint', 'Repaint', 'Touch-up']),
  numbered('SelectionInvolvedPartiesRole', 560001, ['Client', 'Architect', 'Main contractor', 'Painter', 'Advisor']),
  list('SelectionSpecificationSystemSets', { 1: 'Paint systems 1', 2: 'Paint systems 2' }),
  numbered('SelectionSpecificationTypes', 2300001, [
    'KIS',
    'NEN 2767',
    'Warranty',
    'Maintenance scheme',
    'Visit report',
  ]),
  numbered('SelectionBuildingPartBase', 2310001, ['Wood', 'Steel', 'Concrete', 'Masonry', 'Plaster', 'Plastic']),
  numbered('SelectionScoreItemClassifications', 2400001, ['Minor', 'Major', 'Serious']),
];
