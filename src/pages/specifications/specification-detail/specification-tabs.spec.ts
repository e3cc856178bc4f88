/*
 * Checks which tabs are shown, and in which order, for several mixes of types, permissions and
 * connection. Each case gives its expected paths as one text, split at the spaces.
 */
import { expect, it } from 'vitest';
import { Specification, SpecificationType } from '../../../database/entities/specifications/specification';
import { Permission } from '../../../session/permission';
import { tabsOf } from './specification-tabs';

const { NEN, WARRANTY, MAINTENANCE_SCHEME } = SpecificationType;
const everything = () => true;

// The first tab has an empty path, hence the space at the start: ' building-parts sections' splits
// into '', 'building-parts' and 'sections'. An empty text splits into one empty path, so the last
// case expects the first tab and not an empty bar, although its specification has the NEN type.
it.each<[string, SpecificationType[], (permission: Permission) => boolean, boolean, string]>([
  ['of all types', [NEN, WARRANTY, MAINTENANCE_SCHEME], everything, true, ' building-parts sections surfaces maintenance-scheme nen2767 warranty reports'], // prettier-ignore
  ['of no type, offline', [], everything, false, ' building-parts sections surfaces'],
  ['for a user without rights', [NEN], (permission) => permission === Permission.APP_DEFAULT, true, ''],
])('shows the tabs of a specification %s', (_, types, may, isOnline, paths) => {
  // The types are stored as a JSON text of an array of strings, not of numbers.
  const specification = new Specification({ type_ids: JSON.stringify(types.map(String)) });
  expect(tabsOf(specification, may, isOnline).map(({ path }) => path)).toEqual(paths.split(' '));
});
