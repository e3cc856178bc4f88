export interface StandardListOption {
  id: number;
  value: string;
}

/** A selection list of the mobile API. */
export interface StandardList {
  type: string;
  items: StandardListOption[];
}

export const list = (type: string, options: Record<number, string>): StandardList => ({
  type,
  items: Object.entries(options).map(([id, value]) => ({ id: Number(id), value })),
});

/** Options with ids that follow each other. */
export const numbered = (type: string, first: number, values: readonly string[]): StandardList => ({
  type,
  items: values.map((value, place) => ({ id: first + place, value })),
});
