import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { LANGUAGE_TAG } from './language-tag';
import { rememberLast } from './remember-last';

/** A day or time as written, in another form: `d` gives the day of the month, `DDDD` the date in words. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'customDateTimeFormat', pure: false })
export class CustomDateTimeFormatPipe implements PipeTransform {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly text = rememberLast((sqlDatetime: string, format: string, _language: string) =>
    DateTimeHelper.formatSqlDateString({ format, sqlDatetime }),
  );

  transform(value: string | null | undefined, format: string): string {
    return value ? this.text(value, format, this.language()) : '';
  }
}
