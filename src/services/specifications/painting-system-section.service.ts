import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { PaintingSystemSection } from '../../database/entities/specifications/painting-system-section';
import { joinById, NOT_DELETED } from '../../database/where-query';

const PARTS = [
  ...joinById('sections', ['section']),
  ...joinById('paintspec_products', ['paintspec_product']),
  ...joinById('painting_system_layers', ['painting_system_layer']),
];

/** What the painting systems are made up of. */
@Injectable({ providedIn: 'root' })
export class PaintingSystemSectionService extends BaseLocalModelService<PaintingSystemSection> {
  readonly modelType = PaintingSystemSection;
  readonly tableAlias = 'painting_system_section';

  /** The lines of a painting system in their order, with text, product and layer. */
  getPaintingSystemSections(paintingSystemId: number): Promise<PaintingSystemSection[]> {
    const rules = [{ property: 'painting_system_id', operator: '=', value: paintingSystemId }, NOT_DELETED];
    return this.findLocalWhereP({ condition: 'AND', rules, orderBy: { sort: 'weight' } }, PARTS);
  }
}
