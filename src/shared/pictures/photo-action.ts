import { DestroyRef, inject } from '@angular/core';
import { PictureService } from '../../core/picture.service';
import { UtilityService } from '../../core/utility.service';
import { NextPage } from '../../platform/next-page';
import { UnsavedInputService } from '../pages/unsaved-input.service';
import { singleAction } from '../ui/single-action';

const LOST = 'photo.lost';

/**
 * A `singleAction` that gets photos from the user and stores them. Where the page is lost meanwhile, so are they: the next
 * page says so, on the same screen.
 */
export function photoAction(work: () => Promise<unknown>, section: string) {
  const [nextPage, utility, action] = [inject(NextPage), inject(UtilityService), singleAction(work, section)];
  const pictures = inject(PictureService);
  const leave = () => action.running() && !pictures.isChoosing && nextPage.leave(LOST, true);
  inject(UnsavedInputService).whenPageIsLost(leave, inject(DestroyRef));
  if (nextPage.take(LOST)) utility.presentI18nToast({ key: 'pictures.message.takeError', color: 'danger' });
  return action;
}
