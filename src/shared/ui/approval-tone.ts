import type { BadgeTone } from './badge.component';

export interface StatusBadge {
  tone: BadgeTone;
  /** A translation key. */
  text: string;
}

const TEXTS = 'stdlistitems.selectioncommonapprovalstatus';
const TONES: Record<number, StatusBadge> = {
  590001: { tone: 'open', text: `${TEXTS}.open` },
  590002: { tone: 'wait', text: `${TEXTS}.inapproval` },
  590003: { tone: 'good', text: `${TEXTS}.approved` },
  590004: { tone: 'bad', text: `${TEXTS}.rejected` },
  590005: { tone: 'wait', text: `${TEXTS}.incancelation` },
};

/** How the approval status of a record is shown; nothing for a record without one. */
export function approvalTone(statusId: number | null | undefined): StatusBadge | undefined {
  return statusId == null ? undefined : TONES[statusId];
}
