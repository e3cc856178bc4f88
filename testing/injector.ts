import { Injector, ɵINJECTOR_SCOPE, type Provider } from '@angular/core';

/**
 * The app's services without a page: each is created when first asked for, as in the app.
 * Give stand-ins for what a test machine lacks, such as the device's services.
 */
export function createInjector(providers: Provider[] = []): Injector {
  return Injector.create({ providers: [{ provide: ɵINJECTOR_SCOPE, useValue: 'root' }, ...providers] });
}
