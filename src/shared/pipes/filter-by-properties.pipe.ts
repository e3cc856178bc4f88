import { Pipe, type PipeTransform } from '@angular/core';

/** The items of which one of the named fields contains the term, in capitals or not. */
@Pipe({ name: 'filterByProperties' })
export class FilterByPropertiesPipe implements PipeTransform {
  transform<Items extends readonly object[] | null | undefined>(
    items: Items,
    term: string | null | undefined,
    properties: readonly string[] | null | undefined,
  ): Items {
    if (!items || !term || !properties?.length) return items;
    const wanted = term.toLowerCase();
    const matches = (item: object) =>
      properties.some((property) => {
        // What a record only derives from its fields is not searched.
        const value = Object.hasOwn(item, property) && (item as Record<string, unknown>)[property];
        return !!value && String(value).toLowerCase().includes(wanted);
      });
    return items.filter(matches) as unknown as Items;
  }
}
