import { inject, Injectable } from '@angular/core';
import type { Section } from '../../database/entities/specifications/section';
import type { Specification } from '../../database/entities/specifications/specification';
import { SpecificationSection } from '../../database/entities/specifications/specification-section';
import { joinById, NOT_DELETED } from '../../database/where-query';
import type { RemoteRow } from '../../sync/remote-api.service';
import { CatalogueCopyService } from './catalogue-copy.service';
import { LOCAL_SPECIFICATIONS } from './local-specifications';
import { SectionService } from './section.service';
import { freeUuid, sharedUuid } from './shared-uuid';

const SECTION = joinById('sections', ['section']);

/** What a chosen section has of the catalogue's, until its author changes it. */
const copied = ({ section_group_id, name, description, sort_order: weight }: Section) => ({
  ...{ section_group_id, name, description, weight },
});

/** The sections chosen for the specifications, with texts of their own. */
@Injectable({ providedIn: 'root' })
export class SpecificationSectionService extends CatalogueCopyService<SpecificationSection> {
  private readonly catalogue = inject(SectionService);

  readonly modelType = SpecificationSection;
  readonly tableAlias = 'specification_section';
  readonly modelApiPath = 'specification-sections';
  readonly modelStorageKey = 'specification-section';

  protected override parents() {
    return LOCAL_SPECIFICATIONS;
  }

  protected override async original(row: RemoteRow): Promise<RemoteRow> {
    const section = await this.catalogue.findOneLocalP({ id: row['section_id'] as number });
    return section ? copied(this.catalogue.removeSectionNameHyphens(section)) : {};
  }

  /** Adds copies of sections, each the same on every device. One that is there already gets another one. */
  async choose({ id, uuid: parent }: Specification, sections: Section[]): Promise<SpecificationSection[]> {
    const known = await this.findLocalP({ specification_id: id });
    const copies = sections.map((section) => {
      // Negative, since the building parts of the specification get their uuids from the positive numbers.
      const uuid = freeUuid(sharedUuid(parent, -section.id!), known);
      return { uuid, specification_id: id!, section_id: section.id!, ...copied(section) };
    });
    return this.upsertLocalP(copies);
  }

  /** Those of a specification, or of one of its groups, by weight. */
  getSelectedSections(of: {
    specificationId: number;
    sectionGroupId?: number | null;
  }): Promise<SpecificationSection[]> {
    const rules = [{ property: 'specification_id', operator: '=', value: of.specificationId }, NOT_DELETED];
    if (of.sectionGroupId) rules.push({ property: 'section_group_id', operator: '=', value: of.sectionGroupId });
    return this.findLocalWhereP({ condition: 'AND', rules, orderBy: { sort: 'weight' } }, SECTION);
  }
}
