/*
 * Runs the workday form's class, without rendering it, against a test back end, a device and a
 * clock fixed at NOW. Before each test a planner logs in and the time zone is set; afterwards both
 * the zone and the device are cleared. The tests go through open(), which creates a form and waits
 * for its entry, then type values with enter() and compare the step that comes back. What was
 * really stored is read with kept() from the local rows.
 */
import { DOCUMENT, ElementRef, runInInjectionContext, type Injector } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { clock } from '../../../../core/clock';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { WorkdayInformationService } from '../../../../services/visits/workday-information.service';
import { AuthService } from '../../../../session/auth.service';
import type { EditedCopy } from '../../../../shared/pages/edited-copy';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import type { WorkdayEntry } from './workday-entry';
import { WorkdayFormComponent } from './workday-form.component';

/** 00:30 on the 7th in Johannesburg. */
const NOW = Date.UTC(2024, 4, 6, 22, 30);
/**
 * The row has no end, which is why the form first asks for the end of this day. 08:00 is
 * Johannesburg time and 06:00 the same moment in UTC.
 */
const YESTERDAY = { start_datetime: '2024-05-06 08:00:00', start_mileage: 100, created_at: '2024-05-06 06:00:00' };

let device: Device;
let backend: Backend;
let app: Injector;
/**
 * One mock serves all tests, so it is reset before each; otherwise calls and queued answers would
 * carry over.
 */
const askFor = vi.fn();

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  vi.spyOn(clock, 'now').mockReturnValue(NOW);
  askFor.mockReset();
  // The back end gets the same fixed time as the app, so both agree on which day it is.
  backend = createBackend({ empty: true, now: () => NOW });
  device = new Device(backend, [
    { provide: DOCUMENT, useValue: new EventTarget() },
    { provide: ElementRef, useValue: { nativeElement: {} } },
    { provide: TranslateService, useValue: { instant: (key: string) => key } },
    { provide: ConfirmService, useValue: { askFor } },
  ]);
  app = await device.logIn('planner.sfa');
  // It sets the zone of its user.
  await app.get(AuthService).loadCurrentUser();
  // This has to follow loadCurrentUser(), which would otherwise overwrite the zone. The zone
  // decides the day: NOW is still the 6th in UTC but already the 7th in Johannesburg.
  DateTimeHelper.setDefaultTimezone('Africa/Johannesburg');
});
afterEach(async () => {
  DateTimeHelper.setDefaultTimezone(null);
  vi.restoreAllMocks();
  await device.end();
});

/**
 * The class is created in an injection context and its hidden members are reached by a cast and by
 * brackets. The entry arrives asynchronously, so nothing is handed out before it is defined.
 */
async function open() {
  const begun = vi.fn();
  const screen = runInInjectionContext(app, () => new WorkdayFormComponent());
  screen.begun.subscribe(begun);
  const { form, entry } = screen as unknown as { form: EditedCopy<object>; entry: () => WorkdayEntry | undefined };
  const look = () => screen['look']();
  await vi.waitFor(() => expect(entry()).toBeDefined());
  // Returns the step after saving. At the start 'end' means that the day has begun; at the end it
  // means that the value was not accepted.
  const enter = async (mileage: string, comments = '') => {
    form.merge({ mileage, comments });
    await form.save();
    return entry()!.step;
  };
  return { begun, entry, enter, form, look };
}

/**
 * Sorted by creation, so the day before comes first in the comparisons.
 */
const kept = () =>
  app
    .get(WorkdayInformationService)
    .findLocalWhereP({ condition: 'AND', rules: [], orderBy: { sort: 'created_at', order: 'ASC' } });

it('ends the day before, then begins that of the user, once', async () => {
  await keepHere(app, 'workday_information', [YESTERDAY]);
  const { begun, enter, entry } = await open();
  expect(entry()).toMatchObject({ step: 'end', previous: 100 });
  // The keyboards of phones put a space behind a number.
  expect(await enter('180 ')).toBe('start');
  expect(entry()!.previous).toBe(180);
  expect(begun).not.toHaveBeenCalled();

  // This form opens before the new day is stored, yet its own save further down must not add a
  // second row.
  const second = await open();
  // The mileage at the start is compared with nothing.
  expect(await enter('20')).toBe('end');
  await vi.waitFor(() => expect(begun).toHaveBeenCalled());
  expect(await second.enter('20')).toBe('end');
  // toMatchObject also compares the length of an array, so a third row would fail here. The open
  // end shows that the second 20 was not taken as an end mileage.
  expect(await kept()).toMatchObject([
    { start_mileage: 100, end_mileage: 180, end_datetime: '2024-05-07 00:30:00' },
    { start_mileage: 20, start_datetime: '2024-05-07 00:30:00', end_datetime: null },
  ]);
});

it('stores no second day where another device has begun it while the form was open', async () => {
  const { begun, entry, look } = await open();
  const { id: owner_id } = app.get(AuthService).loggedUser()!;
  // The row goes straight into the back end, ten minutes before NOW and on the same local day. The
  // form learns of it only by looking again.
  backend.data.insert('workday_information', { owner_id, start_datetime: '2024-05-07 00:20:00', start_mileage: 7 });
  look();
  await vi.waitFor(() => expect(begun).toHaveBeenCalled());
  expect(entry()).toMatchObject({ step: 'end', previous: 7 });
});

it('saves at once while the back end hangs', async () => {
  // The promise never settles, so unlike a failed request it gives the form no error to react to.
  backend.fetch = () => new Promise(() => undefined);
  const { enter } = await open();
  const patience = new Promise((resolve) => setTimeout(resolve, 2000, 'waits'));
  expect(await Promise.race([enter('20'), patience])).toBe('end');
});

// The day began at 00:10 on the 7th with 100, so 99 is a valid number but lower than the start.
it('takes a lower mileage at the end only with a word on it and a yes', async () => {
  await keepHere(app, 'workday_information', [{ ...YESTERDAY, start_datetime: '2024-05-07 00:10:00' }]);
  const { enter, form } = await open();
  for (const wrong of ['', '-5', '99.5', '12.109', '9007199254740993', '99']) expect(await enter(wrong)).toBe('end');
  // These are the fields missing after the last value, 99 without a comment. The question is not
  // asked until there is one.
  expect(form.missingFields()).toEqual(['comments']);
  expect(askFor).not.toHaveBeenCalled();
  // The first answer is no, which keeps the step and the typed mileage; the second is yes and ends
  // the day.
  askFor.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  expect(await enter('99', 'New car')).toBe('end');
  expect(form.record()).toMatchObject({ mileage: '99' });
  expect(await enter('99', 'New car')).toBe('view');
  expect(await kept()).toMatchObject([{ end_mileage: 99, end_notes: 'New car' }]);
});
