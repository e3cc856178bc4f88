/** Where a visit answers a survey. */
export const surveyAddress = (uuid: string, visitId: number) => ['/surveys/survey-questions', uuid, visitId, 'Visit'];
