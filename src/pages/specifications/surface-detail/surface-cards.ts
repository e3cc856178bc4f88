/*
 * Describes the fields by which a surface is edited, grouped into cards. Picking a painting system
 * copies its id and texts into columns of the surface; the same function called without a system
 * yields null for each of these columns and so serves for clearing. The simplified form puts
 * everything on one card and hides the alternative system.
 */
import type { PaintingSystem } from '../../../database/entities/specifications/painting-system';
import type { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';

type Field = RecordField<SpecificationSurface>;

export interface SurfaceCardOptions {
  isLocked: () => boolean;
  /** Only one painting system. */
  isSimplified: boolean;
  /**
   * Decides which of the two fields can be cleared. Unlike `isLocked` it is a plain value read
   * while the cards are built, so they have to be built again when it changes.
   */
  has: { system: boolean; alternative: boolean };
  pickSystem: () => Promise<PaintingSystem | undefined>;
}

/** Square metres as they can be stored; anything else stays in the field until it is mended. */
export const isWholeNumber = (typed: unknown): boolean => /^\d{0,9}$/.test(String(typed ?? '').trim());

export function surfaceCards(options: SurfaceCardOptions): RecordCard<SpecificationSurface>[] {
  const { isLocked: locked, isSimplified, has, pickSystem } = options;
  // Without a picked system this resolves to undefined instead of columns, so that closing the
  // picker is not taken for clearing.
  const pick = (columns: typeof mainColumns) => async () => {
    const system = await pickSystem();
    return system && columns(system);
  };
  const clear = (columns: typeof mainColumns) => ({ label: 'buttons.clear', values: () => columns() });
  const name: Field = { label: 'surfaces.form.name', name: 'name', wide: true };
  const fields: Field[] = [
    {
      label: 'surfaces.form.paintingSystem',
      name: 'painting_system_name',
      column: 'painting_system_id',
      wide: true,
      pick: pick(mainColumns),
      fill: has.system ? clear(mainColumns) : undefined,
    },
    {
      label: 'surfaces.form.altPaintingSystem',
      name: 'alternative_painting_system_name',
      wide: true,
      shown: () => !isSimplified,
      pick: pick(alternativeColumns),
      fill: has.alternative ? clear(alternativeColumns) : undefined,
    },
    {
      label: 'surfaces.form.m2',
      name: 'm2',
      kind: 'number',
      // Empty, "0" and "120" pass; "12.5", "-3" and a number of ten digits do not.
      problem: ({ m2 }) => (isWholeNumber(m2) ? null : 'surfaces.message.info.wholeNumber'),
    },
    { label: 'surfaces.form.comments', name: 'comments', kind: 'long' },
  ];
  // Between the two cards stand the pre-treatments.
  const cards = isSimplified ? [[name, ...fields]] : [[name], fields];
  // Every field gets the same function for the lock, which can therefore change while the cards
  // stay.
  return cards.map((card) => ({ fields: card.map((field) => ({ ...field, locked })) }));
}

/** A surface keeps copies, which its user can change. */
const mainColumns = (system?: PaintingSystem): Partial<SpecificationSurface> => ({
  painting_system_id: system?.id ?? null,
  painting_system_name: system?.name ?? null,
  painting_system_description: system?.description ?? null,
  top_coat_name: system?.top_coat_name ?? null,
  warranty: system?.warranty ?? null,
});

/**
 * The surface has no warranty from its alternative system: picking one leaves the warranty of the
 * main system untouched.
 */
const alternativeColumns = (system?: PaintingSystem): Partial<SpecificationSurface> => ({
  alternative_painting_system_id: system?.id ?? null,
  alternative_painting_system_name: system?.name ?? null,
  alternative_painting_system_description: system?.description ?? null,
  alternative_top_coat_name: system?.top_coat_name ?? null,
});
