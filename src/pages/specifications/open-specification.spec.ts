import { createEnvironmentInjector, type EnvironmentInjector, type Injector } from '@angular/core';
import { ActivatedRoute, DefaultUrlSerializer, Router, UrlSegment } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { record } from '../../../testing/records';
import { REQUEST_APPROVAL } from '../../services/approvals/approvables';
import { SpecificationService } from '../../services/specifications/specification.service';
import { OpenSpecification } from './open-specification';

const SPECIFIER = 1018;
const ADDRESS = '/specifications/detail/hall';

let backend: Backend;
let device: Device;
let app: Injector;
let screen: EnvironmentInjector;
let open: OpenSpecification;
let url: string;
const navigateBack = vi.fn();

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  const own = { owner_id: SPECIFIER, project_id: 1, is_open: 1, version: 2, approval_status_id: 590001 };
  backend.data.insert('specifications', record('specifications', { uuid: 'hall', name: 'Town hall', ...own }));
  device = new Device(backend);
  app = await device.logIn('specifier.quorvane');
  await app.get(SpecificationService).synchronizeP();
  url = `${ADDRESS}/sections`;
  navigateBack.mockClear();
  const segments = ADDRESS.slice(1).split('/').map((path) => ({ url: [new UrlSegment(path, {})] })); // prettier-ignore
  const parseUrl = (address: string) => new DefaultUrlSerializer().parse(address);
  screen = createEnvironmentInjector(
    [
      OpenSpecification,
      { provide: ActivatedRoute, useValue: { snapshot: { pathFromRoot: segments } } },
      { provide: NavController, useValue: { navigateBack } },
      { provide: Router, useValue: { parseUrl, get url() { return url; } } }, // prettier-ignore
    ],
    app as EnvironmentInjector,
  );
  open = screen.get(OpenSpecification);
  await open.editor.load('hall');
  open.editor.edit();
  open.editor.change('name', 'Old town hall');
});
afterEach(async () => {
  vi.restoreAllMocks();
  screen.destroy();
  await device.end();
});

it('is called by its number as well, of which one without a name has nothing else', async () => {
  const { id } = open.specification()!;
  expect(open.name()).toBe(`Town hall (${id})`);
  await app.get(SpecificationService).upsertLocalP({ uuid: 'hall', name: '' });
  await open.editor.refresh();
  expect(open.name()).toBe(`(${id})`);
});

it('saves nothing that the back end could not compare, and keeps the input', async () => {
  device.network.online = false;
  expect(await open.editor.save()).toBe('refused');
  expect(open.specification()?.name).toBe('Town hall');
  expect(open.editor.record()?.name).toBe('Old town hall');
  expect(navigateBack).not.toHaveBeenCalled();
});

it.each([
  ['leaves a specification that was deleted there', `${ADDRESS}/sections`, 1],
  ['stays on the screen that was opened over it', '/settings', 0],
])('%s', async (_, address, times) => {
  url = address;
  backend.data.remove('specifications', 'hall');
  expect(await open.editor.save()).toBe('refused');
  expect(open.editor.isChanged()).toBe(false);
  await Promise.resolve();
  expect(navigateBack).toHaveBeenCalledTimes(times);
});

it('takes the request for approval back before a change, and with nothing else', async () => {
  const request = async () => (await app.get(SpecificationService).findOneLocalP({ uuid: 'hall' }))!.request_approval;
  const ask = () => app.get(SpecificationService).upsertLocalP({ uuid: 'hall', ...REQUEST_APPROVAL });
  await ask();
  await open.editor.refresh();
  expect([await open.isCurrent(), await request()]).toEqual([true, 1]);
  expect([await open.mayChangeContent(), await request()]).toEqual([true, 0]);
  await ask();
  expect([await open.editor.save(), await request()]).toEqual(['saved', 0]);
  await ask();
  expect([await open.editor.save(), await request()]).toEqual(['saved', 1]);
});
