/** An address of a back end. Only `address` makes one, so that no request goes to one put together by hand. */
export type Address = string & { readonly from: typeof address };

/**
 * Where these steps lead. One of them may come from outside, such as the uuid of a record: whatever it holds, it stays
 * one step and asks for nothing else.
 */
export function address(base: string, ...steps: (string | number)[]): Address {
  // These would lead elsewhere even when they are encoded.
  const wrong = steps.find((step) => ['', '.', '..'].includes(String(step)));
  if (wrong !== undefined) throw new Error(`Not a step of an address: "${wrong}"`);
  return [base, ...steps.map(encodeURIComponent)].join('/') as Address;
}
