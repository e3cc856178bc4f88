import {
  BuildingPart,
  BuildingPartPaintingSystem,
  BuildingPartPreTreatment,
  BuildingPartSection,
} from '../../database/entities/specifications/building-part';
import { Nen2767ScoreItem } from '../../database/entities/specifications/nen2767-score-item';
import {
  PaintingSystemFilter,
  PaintingSystemFilterOption,
  PaintSysPaintSysFilterOpt,
} from '../../database/entities/specifications/painting-system-filter';
import {
  PaintingSystemLayer,
  PaintingSystemPaintingSystemLayer,
} from '../../database/entities/specifications/painting-system-layer';
import { PaintingSystemSection } from '../../database/entities/specifications/painting-system-section';
import { PaintingSystem } from '../../database/entities/specifications/painting-system';
import { PaintspecProduct } from '../../database/entities/specifications/paintspec-product';
import { PreTreatment } from '../../database/entities/specifications/pre-treatment';
import { SectionGroup } from '../../database/entities/specifications/section-group';
import { Section } from '../../database/entities/specifications/section';
import type { EntityClass } from '../../database/entity';

/** The tables of the paint catalogue whose changes can be asked for. */
export const CHANGING_TABLES: readonly EntityClass[] = [
  BuildingPart,
  BuildingPartPaintingSystem,
  BuildingPartPreTreatment,
  BuildingPartSection,
  PaintingSystem,
  PaintingSystemSection,
  PreTreatment,
  SectionGroup,
  Section,
  PaintingSystemFilter,
  PaintingSystemFilterOption,
  PaintSysPaintSysFilterOpt,
];

/** Everything that comes with the whole catalogue. */
export const CATALOGUE_TABLES: readonly EntityClass[] = [
  ...CHANGING_TABLES,
  Nen2767ScoreItem,
  PaintingSystemLayer,
  PaintingSystemPaintingSystemLayer,
  PaintspecProduct,
];
