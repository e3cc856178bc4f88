import { expect, it } from 'vitest';
import { nextStep, type Step, type VisitProgress, type VisitRules } from './next-step';

const NEW: VisitProgress = {
  isCheckedIn: false,
  isCheckedOut: false,
  hasPhoto: false,
  isSurveyComplete: false,
  isStoreLocated: true,
  distance: null,
};
const RULES: VisitRules = { checksDistance: false, needsPhoto: true, mayForce: true };
const FAR_RULE = { checksDistance: true };
const INSIDE = { isCheckedIn: true };
const PHOTO = { ...INSIDE, hasPhoto: true };
const DONE = { ...PHOTO, isSurveyComplete: true };

it.each<[string, Partial<VisitProgress>, Partial<VisitRules>, Step | undefined]>([
  ['anywhere, without the rule', { distance: 5000 }, {}, 'checkIn'],
  ['before the position is known', {}, FAR_RULE, undefined],
  ['just near enough', { distance: 100 }, FAR_RULE, 'checkIn'],
  ['just too far', { distance: 101 }, FAR_RULE, 'forceCheckin'],
  ['too far, without the permission', { distance: 101 }, { ...FAR_RULE, mayForce: false }, undefined],
  ['at a store that lies nowhere', { isStoreLocated: false }, FAR_RULE, 'forceCheckin'],
  ['after the check-in', INSIDE, {}, 'takePicture'],
  ['after the check-in, without photos', INSIDE, { needsPhoto: false }, 'continueSurvey'],
  ['after the photo', PHOTO, {}, 'continueSurvey'],
  ['after the survey', DONE, {}, 'checkOut'],
  ['after the check-out', { ...DONE, isCheckedOut: true }, {}, 'viewSurvey'],
  ['after a check-out without a survey', { ...PHOTO, isCheckedOut: true }, {}, undefined],
])('%s', (_, progress, rules, step) => {
  expect(nextStep({ ...NEW, ...progress }, { ...RULES, ...rules })).toBe(step);
});
