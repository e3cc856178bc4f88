const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, place) => first + place);

/**
 * Which items of the next list belong to one: the product categories of each business unit, and the sub-categories of
 * each category. Some belong to several.
 */
const BELONGING: Record<number, number[] | undefined> = {
  8920001: range(8930001, 8930009),
  8920002: range(8930010, 8930015),
  8920003: range(8930016, 8930022),
  8920004: [...range(8930017, 8930019), 8930023],

  8930001: range(8940001, 8940008),
  8930002: range(8940009, 8940014),
  8930003: range(8940015, 8940022),
  8930004: range(8940023, 8940026),
  8930005: range(8940027, 8940035),
  8930006: range(8940036, 8940040),
  8930007: range(8940041, 8940043),
  8930008: [8940044],
  8930009: [8940045],
  8930010: range(8940046, 8940048),
  8930011: range(8940049, 8940051),
  8930012: range(8940052, 8940056),
  8930013: range(8940057, 8940059),
  8930014: range(8940060, 8940062),
  8930015: [8940063],
  8930016: range(8940064, 8940066),
  8930017: [...range(8940067, 8940072), ...range(8940101, 8940104), 8940111],
  8930018: [...range(8940073, 8940077), ...range(8940105, 8940111)],
  8930019: [...range(8940078, 8940084), 8940089, ...range(8940094, 8940100)],
  8930020: [...range(8940085, 8940089), 8940111],
  8930021: [8940090, 8940091, 8940111],
  8930022: [8940044, 8940092, 8940093],
  8930023: [8940112],
};

/** The only items to choose from below this one; nothing means all. */
export const belongingTo = (id: number | null): number[] | undefined => (id ? BELONGING[id] : undefined);
