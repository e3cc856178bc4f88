/*
 * Describes two related lists of a visit, one for the quantities and one for the prices that
 * surveys noted. Both read through `itemsOf`, which finds the survey items by the visit of their
 * survey, and they differ in service, columns and the name of the survey relation. The services
 * are injected when a list is built, so both functions need an injection context.
 */
import { inject } from '@angular/core';
import type { BaseLocalModelService } from '../../../database/base-local-model.service';
import type { DistributionSurveyItem } from '../../../database/entities/visits/distribution-survey-item';
import type { PricingSurveyItem } from '../../../database/entities/visits/pricing-survey-item';
import type { Visit } from '../../../database/entities/visits/visit';
import { joinById } from '../../../database/where-query';
import { DistributionSurveyItemService } from '../../../services/visits/distribution-survey-item.service';
import { PricingSurveyItemService } from '../../../services/visits/pricing-survey-item.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { shownText } from '../../../shared/pages/field-value';
import { MoneyPipe } from '../../../shared/pipes/money.pipe';

type VisitKey = Pick<Visit, 'id'>;

/**
 * An empty result of `shownText` becomes "N/A", so a survey without a time still fills its column.
 */
const time = (stored: string | null | undefined) => shownText('time', stored) || 'N/A';

/** The products that surveys of one kind noted at a visit. */
async function itemsOf<Item extends DistributionSurveyItem | PricingSurveyItem>(
  service: Pick<BaseLocalModelService<Item>, 'findLocalP'>,
  survey: 'distribution_survey' | 'pricing_survey',
  { id }: VisitKey,
): Promise<Item[]> {
  // Has to come before the query: null in a condition stands for an empty column, as with
  // `deleted_at`, so a null id would not mean "no visit" there.
  if (id === null) return [];
  // The survey's name is used three ways: with `pricing_survey` the conditions are on
  // `pricing_survey.deleted_at` and `pricing_survey.visit_id`, and the joined table is
  // `pricing_surveys`. Both the item and its survey must be undeleted; no such condition is put on
  // the product.
  const where = { deleted_at: null, [`${survey}.deleted_at`]: null, [`${survey}.visit_id`]: id };
  return service.findLocalP(where, [...joinById(`${survey}s`, [survey]), ...joinById('products', ['product'])]);
}

/** How much of each product stood on the shelf. */
export function distributionList(): RelatedList<VisitKey, DistributionSurveyItem> {
  const me = inject(CurrentUser);
  const service = inject(DistributionSurveyItemService);
  // A function and not a constant, so the permission is asked when a name is shown and not once
  // when the list is built.
  const isNative = () => me.may(Permission.SHOW_POLISH_PRODUCT_NAME_PELLIX_SFA_APP);

  return {
    title: 'distributionSurveys.label',
    empty: 'distributionSurveys.message.info.noDistributionSurveys',
    columns: [
      {
        label: 'distributionSurveys.form.productName',
        width: 6,
        // The native name needs both the permission and a value; if either is lacking, the general
        // name is shown.
        value: ({ product_native_name, product_name }) => (isNative() && product_native_name) || product_name,
      },
      { label: 'distributionSurveys.form.quantity', width: 3, value: ({ quantity }) => quantity, phone: 'end' },
      {
        label: 'distributionSurveys.form.takenAt',
        width: 3,
        value: (item) => time(item.distribution_survey_taken_datetime),
        phone: 'detail',
      },
    ],
    service,
    tables: ['distribution_surveys', 'products'],
    // The relation name must fit the service: it decides which survey table is joined to the
    // items.
    read: (visit) => itemsOf(service, 'distribution_survey', visit),
  };
}

/** What the products cost in the store. */
export function pricingList(): RelatedList<VisitKey, PricingSurveyItem> {
  // The pipe is injected like a service, because the column calls `transform` from code and not
  // from a template.
  const money = inject(MoneyPipe);
  const service = inject(PricingSurveyItemService);

  return {
    title: 'pricingSurveys.label',
    empty: 'pricingSurveys.message.info.noPricingSurveys',
    columns: [
      {
        label: 'pricingSurveys.form.productName',
        width: 6,
        // The native name comes first wherever there is one; no permission is asked for it in this
        // list.
        value: ({ product_native_name, product_name }) => product_native_name || product_name,
      },
      {
        label: 'pricingSurveys.form.amount',
        width: 3,
        // No currency is passed, so the form of the amount is left to the pipe.
        value: ({ price_in_store }) => money.transform(price_in_store),
        phone: 'end',
      },
      {
        label: 'pricingSurveys.form.takenAt',
        width: 3,
        value: (item) => time(item.pricing_survey_taken_datetime),
        phone: 'detail',
      },
    ],
    service,
    tables: ['pricing_surveys', 'products'],
    // Same reader as for the quantities, here with the pricing surveys joined.
    read: (visit) => itemsOf(service, 'pricing_survey', visit),
  };
}
