import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppName, AppStateService } from '../../core/app-state.service';
import type { User } from '../../database/entities/users/user';
import { AddressService } from './address.service';

/** The addresses that the user works with. Each synchronisation reads all of them, whenever they were changed. */
@Injectable({ providedIn: 'root' })
export class MyAddressesService extends AddressService {
  private readonly appState = inject(AppStateService);

  override readonly readPath = 'mobile-app/my-addresses';
  override readonly modelStorageKey = 'my-addresses';

  protected override parents(): undefined {
    return undefined;
  }

  protected override window(): undefined {
    return undefined;
  }

  /** In "Pellix SFA" only the addresses of accounts that the user works with stay. */
  protected override async stillThere(ids: number[], user: User): Promise<number[]> {
    const { name } = await firstValueFrom(this.appState.appInfo$);
    return name === AppName.SFA ? this.idsUnder(this.readPath, ids, user) : super.stillThere(ids, user);
  }
}
