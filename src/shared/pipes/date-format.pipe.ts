import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { LANGUAGE_TAG } from './language-tag';
import { rememberLast } from './remember-last';
import { asWritten, formatWallTime, toWallTime } from './wall-time';

/** A stored time in the user's zone: `{{ visit.starts_at | dateFormat: 'YYYY-MM-DD HH:mm' }}`. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'dateFormat', pure: false })
export class DateFormatPipe implements PipeTransform {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly text = rememberLast((value: string, format: string, utc: boolean, _language: string) =>
    formatWallTime(utc ? toWallTime(value) : asWritten(value), format),
  );

  /** With `utc` false the value is local already and stays as written. */
  transform(value: string | null | undefined, format: string, utc = true): string {
    return value ? this.text(value, format, utc, this.language()) : 'N/A';
  }
}
