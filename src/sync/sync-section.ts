/** Kinds of synchronisation. The values name their jobs and the sections of their log entries. */
export enum SyncSection {
  FULL = 'full-sync',
  QUICK = 'quick-sync',
  SINGLE_ENTITY = 'single-sync',
  SPECIFICATIONS = 'spec-sync',
  FIRST = 'first-sync',
  ACCOUNTS = 'accounts-sync',
  ORDERS = 'orders-sync',
  VISITS = 'visits-sync',
}
