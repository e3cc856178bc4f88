import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LANGUAGE_TAG } from './language-tag';
import { numberText } from './number-text';
import { rememberLast } from './remember-last';

/** An amount as the user writes numbers, with its currency: `{{ order.price | money: order.currency_i18n_key }}`. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'money', pure: false })
export class MoneyPipe implements PipeTransform {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly texts = inject(TranslateService);
  private readonly text = rememberLast((amount: number, digits: number, language: string) =>
    numberText(amount, language, { minimumFractionDigits: digits, maximumFractionDigits: digits }),
  );

  /** The currency is a translation key or a code. What is no amount, such as a missing price, shows nothing. */
  transform(amount: number | string | null | undefined, currency?: string | null, decimals = 2): string {
    if (amount == null || amount === '' || Number.isNaN(+amount)) return '';
    const text = this.text(+amount, decimals, this.language());
    return currency ? `${text} ${this.texts.instant(currency)}` : text;
  }
}
