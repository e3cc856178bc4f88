/*
 * Prepares a specification on the server and opens one in the app. The data is added through the
 * server alone, so the device learns of it by a synchronisation, which opening does when told that
 * the specification is new. The list and the menu do the clicking.
 */
import { expect, type Page } from '@playwright/test';
import type { Server } from '../server';
import { RecordList } from './record-list';
import { SideMenu } from './side-menu';

const SPECIFIER = 1018;
const NEN = '2300002';
export const PHOTO = 220041;

/** A specification of one journey alone, with a photo and one building part. */
export async function addSpecification(server: Server, name: string, partName = 'Façades') {
  // An existing specification lends its project and system set, so at least one of version 2 must
  // belong to this owner.
  const [{ project_id, system_set_id }] = await server.rows('specifications', { owner_id: SPECIFIER, version: 2 });
  const own = { owner_id: SPECIFIER, created_by_id: SPECIFIER };
  const specification = await server.add('specifications', {
    ...{ ...own, name, project_id, system_set_id, type_ids: [NEN], is_open: 1, version: 2, approval_status_id: 590001 },
    date_due: '2024-05-01',
  });
  const [part] = await server.rows('building_parts', { system_set_id: Number(system_set_id), name: partName });
  await server.add('specification_building_part', {
    ...{ ...own, specification_id: specification.id, building_part_id: part.id },
  });
  // The photo hangs on the uuid of the specification, whereas the building part refers to its id.
  const photo = await server.add('attachments', { ...own, related_model_uuid: specification.uuid, type_id: PHOTO });
  return { specification, photo };
}

/** Fetches it first where the device does not have it yet. */
export async function openSpecification(page: Page, name: string, isNew = false): Promise<void> {
  const list = new RecordList(page);
  await new SideMenu(page).goTo('Specification Management');
  if (isNew) {
    await page.getByRole('button', { name: 'Synchronise specifications' }).click();
    // What belongs to a specification comes after it.
    await expect(page.getByText('Specifications Synchronization is finished')).toBeVisible({ timeout: 60_000 });
  }
  await list.search(name);
  // Waits until the search has narrowed the list, so the name must match one specification only.
  await expect(list.rows).toHaveCount(1);
  await list.open(name);
}

export const openTab = (page: Page, name: string) => page.getByRole('link', { name }).click();
