import { describe, expect, it, vi } from 'vitest';
import { clock } from '../../../core/clock';
import { Attachment } from './attachment';
import { QueueJob } from './queue-job';
import { StandardListItem } from './standard-list-item';

describe('StandardListItem', () => {
  it.each([
    ['SelectionCommonApprovalStatus', 'In approval', 'selectioncommonapprovalstatus.inapproval'],
    ['SelectionCountries', "Côte d'Ivoire", 'selectioncountries.cotedivoire'],
    ['Letters', 'Æß Þø Œuvre Łódź İıŉĳ', 'letters.aessthooeuvrelodziinij'],
    ['Letters', 'e\u0301 \u01a1 ẞ × Москва 中文 2', 'letters.e2'],
    ['Letters', '中文', 'letters.'],
    ['Numbers', 2024, 'numbers.2024'],
  ])('of %s, %j, is translated under %s', (type, value, key) => {
    const item = new StandardListItem({ type, value });
    item.onInsert();
    expect(item.i18n_key).toBe(`stdlistitems.${key}`);
  });
});

describe('QueueJob', () => {
  it.each([
    ['in_approve_orders_update_0b8f3c1e-5d0a-4f0e-9c55-2f6d1c1f7a10', 'in_approve_orders_update'],
    ['full-sync', 'full-sync'],
  ])('%s has the label %s', (name, label) => {
    expect(new QueueJob({ name }).label).toBe(label);
  });

  it('reads its payload and finish message, which may be empty', () => {
    const payload = { event: 'fullSync', eventParams: {} };
    expect(new QueueJob({ payload: JSON.stringify(payload), finish_message: '{"error":"failed"}' })).toMatchObject({
      payload_value: payload,
      finish_message_value: { error: 'failed' },
    });
    expect(new QueueJob()).toMatchObject({ payload_value: {}, finish_message_value: null });
  });

  it('notes when it was created and last changed', () => {
    const now = vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 1, 10));
    const job = new QueueJob();
    job.onInsert();
    now.mockReturnValue(Date.UTC(2024, 4, 1, 11));
    job.onUpdate();
    expect(job).toMatchObject({ created_at: '2024-05-01 10:00:00', updated_at: '2024-05-01 11:00:00' });
  });
});

describe('Attachment', () => {
  const unlabelled = [{ caption: '' }, { weight: 100 }];

  it.each([
    [null, unlabelled],
    [{ caption: 'Roof' }, [{ caption: 'Roof' }]],
    [
      [{ caption: 'Roof' }, { weight: 2 }],
      [{ caption: 'Roof' }, { weight: 2 }],
    ],
    [[], []],
    ['[{"caption":"Roof"}]', [{ caption: 'Roof' }]],
  ])('given the metadata %j keeps a list', (given, kept) => {
    const attachment = new Attachment();
    expect(attachment.metadata).toEqual(unlabelled);
    attachment.metadata = given;
    expect(JSON.parse(attachment.meta!)).toEqual(kept);
    expect(attachment.metadata).toEqual(kept);
  });
});
