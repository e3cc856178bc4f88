import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

/** Leads to where the user came from. Call it where a field is declared. */
export function wayBack(): () => void {
  const navigation = inject(NavController);
  return () => {
    if (leadsBackIntoApp()) navigation.back();
    else void navigation.navigateBack('/dashboard');
  };
}

/** A browser that was opened on this very screen would go back to another page, or to none. */
function leadsBackIntoApp(): boolean {
  // The types of the browser do not know its list of the app's own steps yet.
  const { navigation } = window as { navigation?: { canGoBack: boolean } };
  return navigation?.canGoBack ?? true;
}
