/*
 * Offers to take the user's position as an address of an account, and does so after a
 * confirmation. A live read of the account's addresses of one type decides whether the offer
 * stands. `start` asks the user, finds the position, stores the address locally, sends it and
 * reads the addresses again, in that order. The caller gets `start`, a signal that tells whether
 * it is running, and `isOffered`.
 */
import { computed, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { GeolocationService } from '../../../../core/geolocation.service';
import { UtilityService } from '../../../../core/utility.service';
import { AddressType } from '../../../../database/entities/accounts/address';
import { ApprovalStatus } from '../../../../database/entities/approvals/approval';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { AddressService } from '../../../../services/accounts/address.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { singleAction } from '../../../../shared/ui/single-action';
import { NO_POSITION } from './visit-steps.service';

/** Only after such an answer the position of an account may be taken once more. */
const OPEN_AGAIN: (number | null)[] = [ApprovalStatus.REJECTED, ApprovalStatus.IN_CANCELATION];

/**
 * Takes the user's position as that of the account, which the back end has to approve. Call it where a field of the
 * screen is declared.
 */
export function positionCapture(accountId: () => number | null | undefined) {
  // All services are injected up front, because `inject` works only while the injection context
  // lasts and not after an `await`.
  const addresses = inject(AddressService);
  const confirm = inject(ConfirmService);
  const geolocation = inject(GeolocationService);
  const sending = inject(SavedRecordsService);
  const texts = inject(TranslateService);
  const utility = inject(UtilityService);

  const captured = liveRead({
    read: async () => {
      // Without an account the result is null, and `isOffered` stays false.
      const account_id = accountId();
      return account_id
        ? addresses.findLocalP({ account_id, type_id: AddressType.sfaAppVisit, deleted_at: null })
        : null;
    },
    tables: ['addresses'],
  });

  async function capture(): Promise<void> {
    const account_id = accountId();
    const { coords } = await geolocation.getCurrentPosition();
    // Without coordinates the user gets a message and nothing is stored, so the offer remains.
    if (!coords) {
      await utility.handleError(NO_POSITION, 'sfa-visit-checkin', 'common.error.geolocationSFA');
      return;
    }
    const { uuid } = await addresses.upsertLocalP({
      account_id,
      lat: String(coords.latitude),
      lon: String(coords.longitude),
      type_id: AddressType.sfaAppVisit,
      main_address: 0,
    });
    const finishMessage = { success: 'visitDetail.saveGeolocationFinishMessage' };
    // Sends the row by the uuid it got on storing, so it has to be stored first.
    await sending.send({ table: 'addresses', uuid }, 'at once', { finishMessage });
    // Awaited so that the new row already counts in `isOffered` when the action ends.
    await captured.reload();
  }

  const action = singleAction(async () => {
    const text = (key: string) => texts.instant(key) as string;
    const isSure = await confirm.ask({
      title: text('visitDetail.saveGeolocationPopUpMessage'),
      message: '',
      buttons: { no: text('buttons.cancel'), yes: text('buttons.save') },
    });
    if (isSure) await capture();
  }, 'sfa-visit-checkin');

  // `isOffered` is false until the addresses are read. After that an empty list passes, as `every`
  // holds for it, while [REJECTED, APPROVED] fails because of its second entry.
  return {
    start: action.start,
    running: action.running,
    /** Not while one is approved or waits for it. */
    isOffered: computed(
      () => !!captured.value()?.every(({ approval_status_id }) => OPEN_AGAIN.includes(approval_status_id)),
    ),
  };
}
