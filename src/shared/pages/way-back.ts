import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

const HOME = '/dashboard';

/** What the browser knows of the pages before this one. Its types do not have it yet, and older browsers lack it. */
interface Steps {
  entries(): { url: string | null; sameDocument: boolean }[];
  currentEntry: { index: number };
}

/** How many steps have led back beyond the moment when the app was loaded. */
let beyondStart = 0;

/** Leads to where the user came from. Call it where a field is declared. */
export function wayBack(): () => void {
  const navigation = inject(NavController);
  return () => {
    const earlier = beforeStart();
    if (earlier === undefined) navigation.back();
    else void navigation.navigateBack(earlier, { replaceUrl: true }).then((isLeft) => isLeft && beyondStart++);
  };
}

/**
 * The address that the user came from, if that was before the app was loaded, and home if there is none. The browser
 * would load the app anew for it, and no screen could store or ask about what was just typed.
 */
function beforeStart(): string | undefined {
  const { navigation } = window as { navigation?: Steps };
  if (!navigation) return undefined;
  const before = navigation.entries().slice(0, navigation.currentEntry.index);
  if (before.at(-1)?.sameDocument) return undefined;
  const here = location.pathname + location.search;
  const addresses = before
    .map(({ url }) => new URL(url ?? HOME, location.href))
    .map((url) => url.pathname + url.search);
  while (addresses.at(-1 - beyondStart) === here) beyondStart++;
  const address = addresses.at(-1 - beyondStart);
  // Who is logged in finds nothing on the login screen.
  return !address || /^\/(\?|$)/.test(address) ? HOME : address;
}
