import { inject, Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { Section } from '../../database/entities/specifications/section';
import { SectionGroupService } from './section-group.service';

/** Marks the group whose sections are the comments offered for surfaces. */
const COMMENTS = 'RM';
const LEADING_HYPHEN = /^- /;

/** The texts that the catalogue offers for specifications. */
@Injectable({ providedIn: 'root' })
export class SectionService extends BaseLocalModelService<Section> {
  private readonly groups = inject(SectionGroupService);

  readonly modelType = Section;
  readonly tableAlias = 'section';

  /** The active sections of active groups that apply to any of the building parts, of several with the same code the first. */
  async getUniqueSectionsByBuildingPartIds(buildingPartIds: number[]): Promise<Section[]> {
    const sql =
      'deleted_at IS NULL AND active = 1 ' +
      'AND section_group_id IN (SELECT id FROM section_groups AS g WHERE g.deleted_at IS NULL AND g.active = 1) ' +
      'AND id IN (SELECT section_id FROM building_part_section AS link ' +
      'WHERE link.deleted_at IS NULL AND link.building_part_id IN (SELECT value FROM json_each(?)))';
    const sections = await this.findLocalP({ sql, values: [JSON.stringify(buildingPartIds)] });
    const codes = new Set<string>();
    return sections
      .filter(({ code }) => !code || (!codes.has(code) && codes.add(code)))
      .map((section) => this.removeSectionNameHyphens(section));
  }

  removeSectionNameHyphens(section: Section): Section {
    section.name &&= section.name.replace(LEADING_HYPHEN, '');
    section.description &&= section.description.replace(LEADING_HYPHEN, '');
    return section;
  }

  /** The comments that a system set offers for surfaces, as plain texts. */
  async getAvailableComments(system_set_id: number | null): Promise<string[]> {
    const group = await this.groups.findOneLocalP({ deleted_at: null, system_set_id, code: COMMENTS });
    if (!group) return [];
    const sections = await this.findLocalP({ deleted_at: null, system_set_id, section_group_id: group.id });
    return sections.map(({ description }) => plainText(description));
  }
}

const END_OF_LINE = /<\/(p|li|div|h\d|tr)>|<br\s*\/?>/gi;

/** The words of a formatted text, each paragraph on a line of its own. */
export const plainText = (html: string | null): string =>
  new DOMParser()
    .parseFromString((html ?? '').replace(END_OF_LINE, '$&\n'), 'text/html')
    .documentElement.textContent.trim();
