import { inject } from '@angular/core';
import { ActivatedRoute, PRIMARY_OUTLET, type UrlTree } from '@angular/router';

/**
 * For a form that the tabs of a record share: which addresses belong to the record. Call it in a field of the screen
 * that holds the tabs. Between them nobody is asked about unsaved input.
 */
export function betweenTabs(): (address: UrlTree) => boolean {
  const route = inject(ActivatedRoute);
  return (address) => {
    const own = route.snapshot.pathFromRoot.flatMap(({ url }) => url.map(({ path }) => path));
    const segments = address.root.children[PRIMARY_OUTLET]?.segments ?? [];
    return own.every((path, place) => path === segments[place]?.path);
  };
}
