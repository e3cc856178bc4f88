import type { PaintingSystem } from '../../database/entities/specifications/painting-system';
import type { Specification } from '../../database/entities/specifications/specification';

const YEARS = 20;
const CHECK = 5;
const REPAINT = 10;

type Years = Pick<Specification, 'maintenance_start_year' | 'maintenance_number_of_years'>;
type Intervals = Pick<PaintingSystem, 'maintenance_base' | 'maintenance_check' | 'maintenance_repaint'>;

/**
 * When a surface is applied (A), checked (C) and repainted (H), as its painting system asks for it. A blank marks the
 * last year where nothing is due in it.
 */
export function maintenanceScheme(specification: Years, system: Intervals, thisYear: number): string {
  const start = (specification.maintenance_start_year || thisYear) + (system.maintenance_base ?? 0);
  const end = start + (specification.maintenance_number_of_years || YEARS);
  const check = atLeastOne(system.maintenance_check) ?? CHECK;
  const repaint = atLeastOne(system.maintenance_repaint) ?? REPAINT;
  const scheme: Record<number, string> = { [start]: 'A' };
  for (let year = start; year <= end; year += Math.max(check, repaint)) {
    if (year + repaint <= end) scheme[year + repaint] = 'H';
    if (year + check <= end) scheme[year + check] = 'C';
  }
  scheme[end] ??= ' ';
  return JSON.stringify(scheme);
}

const atLeastOne = (years: number | null) => (years && years >= 1 ? years : undefined);
