import { Injectable } from '@angular/core';
import { SpecificationSection } from '../../database/entities/specifications/specification-section';
import { joinById, NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { LOCAL_SPECIFICATIONS } from './local-specifications';

const SECTION = joinById('sections', ['section']);

/** The sections chosen for the specifications, with texts of their own. */
@Injectable({ providedIn: 'root' })
export class SpecificationSectionService extends BaseRemoteModelService<SpecificationSection> {
  readonly modelType = SpecificationSection;
  readonly tableAlias = 'specification_section';
  readonly modelApiPath = 'specification-sections';
  readonly modelStorageKey = 'specification-section';

  protected override parents() {
    return LOCAL_SPECIFICATIONS;
  }

  /** Those of a specification, or of one of its groups, by weight. One that the catalogue has deleted is left out. */
  getSelectedSections(of: {
    specificationId: number;
    sectionGroupId?: number | null;
  }): Promise<SpecificationSection[]> {
    const rules = [
      { property: 'specification_id', operator: '=', value: of.specificationId },
      NOT_DELETED,
      { property: 'section.deleted_at', operator: '=', value: null },
      { property: 'section.id', operator: '!=', value: null },
    ];
    if (of.sectionGroupId) rules.push({ property: 'section_group_id', operator: '=', value: of.sectionGroupId });
    return this.findLocalWhereP({ condition: 'AND', rules, orderBy: { sort: 'weight' } }, SECTION);
  }
}
