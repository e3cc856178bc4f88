export type Shape = 'rectangle' | 'circle' | 'arrow';
/** What a colour is given to: the area of a shape, or its line. */
export type Paint = 'fill' | 'stroke';

export const TRANSPARENT = 'rgba(0,0,0,0)';
