/** How the back end names the model of a record in columns such as `targetable_type`. */
export const modelType = (model: string) => `PellixPackages\\CrmModel\\Models\\${model}`;
