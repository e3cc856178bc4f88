/** Where a visit answers a survey. `from` is the text of the way back, by translation key. */
export const surveyAddress = (uuid: string, visitId: number, from: string) => [
  '/surveys/survey-questions',
  uuid,
  visitId,
  'Visit',
  from,
];
