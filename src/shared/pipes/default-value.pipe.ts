import { Pipe, type PipeTransform } from '@angular/core';

/** A key to translate in place of an empty value: `{{ account.fax | default | translate }}`. */
@Pipe({ name: 'default' })
export class DefaultValuePipe implements PipeTransform {
  transform(value: unknown, placeholder = 'common.na'): string {
    return value ? String(value) : placeholder;
  }
}
