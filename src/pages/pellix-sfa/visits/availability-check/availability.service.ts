import { inject, Injectable } from '@angular/core';
import { clock } from '../../../../core/clock';
import type { AccountProductCluster } from '../../../../database/entities/accounts/account-product-cluster';
import type { Visit } from '../../../../database/entities/visits/visit';
import { joinById, NOT_DELETED } from '../../../../database/where-query';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { AccountProductClusterService } from '../../../../services/accounts/account-product-cluster.service';
import { clusterPicture } from '../../../../services/products/product-clusters';
import { VisitService } from '../../../../services/visits/visit.service';

/** A cluster that a visit looks for in the store. */
export type CheckedCluster = AccountProductCluster & { product_cluster_name: string | null; picture?: string };

export interface AvailabilityCheck {
  visit: Visit;
  clusters: CheckedCluster[];
}

/** Reads and stores which product clusters a visit found in the store. */
@Injectable({ providedIn: 'root' })
export class AvailabilityService {
  private readonly clusters = inject(AccountProductClusterService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly visits = inject(VisitService);

  async read(visitUuid: string): Promise<AvailabilityCheck | null> {
    const visit = await this.visits.findOneLocalP({ uuid: visitUuid });
    // Rows of visits that the back end does not know yet could not be told apart.
    return visit && { visit, clusters: visit.id ? await this.clustersOf(visit.id) : [] };
  }

  /** Begins the check with what a store of this region should have. Until it is found, it counts as missing. */
  async begin({ id, account_id }: Visit): Promise<void> {
    const clusters = await this.clusters.getAccountProductClusters(account_id!);
    const rows = clusters.map((cluster) => ({
      product_cluster_id: cluster.id,
      account_id,
      visit_id: id,
      is_available: 0,
      checked_at: now(),
    }));
    if (rows.length) await this.save(rows);
  }

  async toggle({ uuid, is_available }: CheckedCluster): Promise<void> {
    await this.save([{ uuid, is_available: is_available === 0 ? 1 : 0 }]);
  }

  /** What is not available keeps the time since which it is missing. */
  async complete(clusters: CheckedCluster[]): Promise<void> {
    const available = clusters.filter((cluster) => cluster.is_available === 1);
    await this.save(available.map(({ uuid }) => ({ uuid, checked_at: now() })));
  }

  /** Two devices may each have begun the check: of two rows for a cluster the one changed last counts. */
  private async clustersOf(visitId: number): Promise<CheckedCluster[]> {
    const rows = (await this.clusters.findLocalWhereP(
      {
        condition: 'AND',
        rules: [NOT_DELETED, { property: 'visit_id', operator: '=', value: visitId }],
        orderBy: { sort: 'product_cluster.name, updated_at' },
      },
      joinById('product_clusters', ['product_cluster']),
    )) as CheckedCluster[];
    const latest = new Map(rows.map((row) => [row.product_cluster_id, row]));
    return [...latest.values()].map((row) =>
      Object.assign(row, { picture: clusterPicture(row.product_cluster_name ?? '') }),
    );
  }

  private async save(rows: object[]): Promise<void> {
    const saved = await this.clusters.upsertLocalP(rows);
    await this.savedRecords.send(
      saved.map(({ uuid }) => ({ table: this.clusters.getTableName(), uuid })),
      'at once',
    );
  }
}

const now = (): string => new Date(clock.now()).toISOString();
