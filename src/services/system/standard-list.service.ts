import { inject, Injectable } from '@angular/core';
import jsonLogic from 'json-logic-js';
import { address } from '../../core/address';
import { DateTimeHelper } from '../../core/date-time-helper';
import { environment } from '../../core/environment';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { StandardListItem } from '../../database/entities/system/standard-list-item';
import { UserBusinessArea } from '../../database/entities/users/user';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { RemoteApi } from '../../sync/remote-api.service';
import { SyncDates } from '../../sync/sync-dates.service';
import { SynchronizationModalService } from '../../sync/synchronization-modal.service';
import { CASE_LISTS, standardListNames, type StandardListName } from './standard-list-names';

interface StandardList {
  name: string;
  /** Texts by id. */
  options: Record<string, string>;
}

interface CaseList {
  name: keyof typeof CASE_LISTS;
  items: { id: string; name: string; parent_stdlist_item_id: string | null; conditions: string | null }[] | null;
}

const CASE_SYMPTOMS: keyof typeof CASE_LISTS = 'case_symptom_level_1';

/** The selection lists of the back ends. Their options are only ever added or reworded, so one read a day is enough. */
@Injectable({ providedIn: 'root' })
export class StandardListService extends BaseLocalModelService<StandardListItem> {
  private readonly api = inject(RemoteApi);
  private readonly dates = inject(SyncDates);
  private readonly progress = inject(SynchronizationModalService);
  private readonly users = inject(AuthenticatedUserService);

  readonly modelType = StandardListItem;
  readonly tableAlias = 'std_list_item';
  readonly modelStorageKey = 'std_list_item';

  async synchronizeOneWayP(): Promise<void> {
    const user = await this.users.getAuthenticatedUserP();
    if (!user?.roles?.data) {
      // They decide which lists he gets. As soon as they are known, the next synchronisation brings these.
      void this.logger.warn('A user without roles gets no standard lists.', { section: 'full-sync' });
      return;
    }
    const names = standardListNames(user);
    const asked = [user.business_area, ...names].join();
    const askedKey = `${user.username}.synchronization.${this.modelStorageKey}.lists`;
    const latest = await this.dates.latest(this.modelStorageKey);
    const hours = latest ? DateTimeHelper.hoursDifferenceFromNow({ utcDateTimeString: latest }) : Infinity;
    // New rights bring new screens, which cannot wait for their choices.
    if (hours >= 0 && hours < 24 && (await this.storage.get(askedKey)) === asked) {
      const params = { section: 'full-sync', model_name: this.getModelClassName(), last_sync_date: latest };
      void this.logger.debug('Skipping one-way sync because it was synced recently', params);
      return;
    }

    void this.progress.showStage(this, 'fetchRemote');
    const lists = await this.api.list<StandardList>(this.api.url('standard-list-options'));
    const items = lists.filter(({ name }) => names.has(name)).flatMap(toItems);
    if (user.business_area === UserBusinessArea.COATINGS) items.push(...(await this.caseItems()));

    void this.progress.showStage(this, 'updateLocal');
    await this.upsertLocalP(items);
    await this.dates.write(this.modelStorageKey, DateTimeHelper.utcSqlDateTimeString());
    await this.storage.set(askedKey, asked);
    void this.progress.showStage(this, 'done');
  }

  findLocalStdListP(type: StandardListName): Promise<StandardListItem[]> {
    return this.findLocalP({ type });
  }

  /** Whether the user is from one of the countries, by their names in the list, such as "France". */
  async isFromCountry(...names: string[]): Promise<boolean> {
    const user = await this.users.getAuthenticatedUserP();
    const countries = await this.findLocalStdListP('SelectionCountries');
    return countries.some(({ id, value }) => id === user?.country_id && names.includes(value));
  }

  /** The selection lists of the case-management back end. */
  private async caseItems(): Promise<Partial<StandardListItem>[]> {
    const { baseUrl, prefix, version } = environment.sls;
    const filter = JSON.stringify({ where: { or: Object.keys(CASE_LISTS).map((name) => ({ name })) } });
    const lists = await this.api.list<CaseList>(address(baseUrl, prefix, version, 'stdlists'), { filter });
    return lists.flatMap(({ name, items }) =>
      (items ?? [])
        .filter(({ conditions }) => name !== CASE_SYMPTOMS || this.isForCoatings(conditions))
        .map((item) => ({
          uuid: item.id,
          type: CASE_LISTS[name],
          value: item.name,
          parent_stdlist_item_uuid: item.parent_stdlist_item_id,
        })),
    );
  }

  /** A rule that nobody can read holds for nobody: the other items must not wait for its correction. */
  private isForCoatings(conditions: string | null): boolean {
    try {
      return !!conditions && !!jsonLogic.apply(JSON.parse(conditions), { createPermissions: 'VmCoatings' });
    } catch (error) {
      void this.logger.error('The rule of a selection list could not be read.', {
        section: 'full-sync',
        conditions,
        error,
      });
      return false;
    }
  }
}

const toItems = ({ name, options }: StandardList): Partial<StandardListItem>[] =>
  Object.entries(options).map(([id, value]) => ({ id: Number(id), uuid: id, type: name, value }));
