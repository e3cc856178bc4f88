/** A question that is answered with yes or no, and the answer that stands there at first. */
export interface CheckQuestion {
  name: string;
  answer: boolean;
}

export interface CheckList {
  label: string;
  /** Title of its screen. */
  title?: string;
  questions?: CheckQuestion[];
}

/** What is looked at in a store, by number from 1. The texts are the same in every language. */
export const CHECK_LISTS: readonly CheckList[] = [
  {
    label: 'General Checking',
    title: 'General Checking',
    questions: [
      { name: 'Decorative overdoors qualified?', answer: true },
      { name: 'Certificate of authorization qualified?', answer: true },
    ],
  },
  {
    label: 'Main Shelf Checking',
    title: 'Mainshelf',
    questions: [
      { name: 'Mandatory products on main shel qualified?', answer: true },
      { name: 'Are the prices of mandatory products qualified?', answer: false },
      { name: 'New product display status', answer: false },
    ],
  },
  { label: 'Tinting Machine Checking' },
  { label: 'Display Incentive Promotion Checking' },
  { label: 'Sell out Promotion checking' },
  { label: 'Sell in Checking' },
];
