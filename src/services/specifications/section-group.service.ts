import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { SectionGroup } from '../../database/entities/specifications/section-group';

export type GroupedSections<Section> = SectionGroup & { sections: Section[] };

/** The groups in which the catalogue keeps its sections. */
@Injectable({ providedIn: 'root' })
export class SectionGroupService extends BaseLocalModelService<SectionGroup> {
  readonly modelType = SectionGroup;
  readonly tableAlias = 'section_group';

  /** Sections, offered or chosen, under their groups. `order` names what sorts them within a group. */
  async groupSections<Order extends string, Section extends Record<Order | 'section_group_id', number | null>>(
    sections: Section[],
    order: Order,
  ): Promise<GroupedSections<Section>[]> {
    const rules = [{ property: 'id', operator: 'in', value: sections.map((section) => section.section_group_id) }];
    const groups = await this.findLocalWhereP({ condition: 'AND', rules, orderBy: { sort: 'sort_order' } });
    return groups.map((group) => {
      const own = sections.filter((section) => section.section_group_id === group.id);
      return Object.assign(group, { sections: own.sort((a, b) => (a[order] ?? 0) - (b[order] ?? 0)) });
    });
  }
}
