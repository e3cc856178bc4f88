/*
 * Checks how a specification and its surfaces turn stored text and numbers into values for the
 * screens and back. The entities are built in memory, without a database. The first group covers
 * the JSON list of types and the status setter, the second writes and reads maintenance schemes.
 */
import { describe, expect, it } from 'vitest';
import { Specification, SpecificationType } from './specification';
import { SpecificationSurface } from './specification-surface';

describe('Specification', () => {
  // '2300002' is valid JSON but a number, not a list, so it gives no types.
  it.each([
    [null, []],
    ['', []],
    // One that cannot be read must not keep the list of specifications away.
    ['2300002,2300003', []],
    ['2300002', []],
    ['[2300002,"2300003"]', ['2300002', '2300003']],
  ])('reads the types in %j, numbers and texts alike', (type_ids, ids) => {
    const specification = new Specification({ type_ids });
    expect(specification.getTypeIds()).toEqual(ids);
    // The only row with ids holds both NEN and WARRANTY, so one length check serves both flags.
    expect(specification).toMatchObject({
      hasNen: ids.length > 0,
      hasWarranty: ids.length > 0,
      hasMaintenanceScheme: false,
      isVisitReport: false,
    });
  });

  it('keeps the chosen types as JSON', () => {
    const specification = new Specification();
    specification.setTypeIds([SpecificationType.KIS, SpecificationType.MAINTENANCE_SCHEME]);
    expect(specification.type_ids).toBe('[2300001,2300004]');
    expect(specification.hasMaintenanceScheme).toBe(true);
  });

  it.each([
    ['1', 1],
    ['0', 0],
    ['', null],
  ])('takes the status %j as is_open %j', (status, is_open) => {
    // Starts as open, so the row with '' proves that the setter clears the value to null. '0' is a
    // non-empty string and therefore becomes 0.
    const specification = new Specification({ is_open: 1 });
    specification.status = status;
    expect(specification).toMatchObject({ is_open, status });
  });
});

describe('the maintenance scheme of a SpecificationSurface', () => {
  // Shared by both tests, since the scheme methods work on their arguments alone.
  const surface = new SpecificationSurface();

  it('is written in rising years, without the years that have no value', () => {
    // 2026 comes twice and the later cell wins, giving "A". The blank of 2046 is truthy and stays.
    const cells = [
      { year: 2046, value: ' ' },
      { year: 2036, value: 'H' },
      { year: 2031, value: '' },
      { year: 2030 },
      { year: 2026, value: 'C' },
      { year: 2026, value: 'A' },
    ];
    expect(surface.maintenanceSchemeToString(cells)).toBe('{"2026":"A","2036":"H","2046":" "}');
    expect(surface.maintenanceSchemeToString([])).toBe('{}');
  });

  it('is read for the years asked for, or for those that have a value', () => {
    const scheme = '{"2030":"A","2035":"","2040":" "}';
    // The order asked for is kept. 2031 is absent from the scheme, so its value is undefined,
    // which toEqual ignores.
    expect(surface.maintenanceSchemeToObject(scheme, [2031, 2030])).toEqual([
      { year: 2031 },
      { year: 2030, value: 'A' },
    ]);
    expect(surface.maintenanceSchemeToObject(scheme)).toEqual([
      { year: 2030, value: 'A' },
      { year: 2040, value: ' ' },
    ]);
    // Without a scheme there are no cells, even for years asked for.
    expect(surface.maintenanceSchemeToObject(null, [2030])).toEqual([]);
  });
});
