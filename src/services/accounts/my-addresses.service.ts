import { Injectable } from '@angular/core';
import { AddressService } from './address.service';

/** All addresses that the user works with, at each run. */
@Injectable({ providedIn: 'root' })
export class MyAddressesService extends AddressService {
  override readonly readPath = 'mobile-app/my-addresses';
  override readonly modelStorageKey = 'my-addresses';

  protected override parents(): undefined {
    return undefined;
  }

  protected override window(): undefined {
    return undefined;
  }
}
