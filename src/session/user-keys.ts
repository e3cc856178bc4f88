/** The two forms of a user's keys: "ann.settings.language" and "ann:last_distributor_id". */
const beginsWith = (key: string, username: string) => key.startsWith(`${username}.`) || key.startsWith(`${username}:`);

/** What an update has done once for each user ends in his name: "add-new-field-to-products-table.ann". */
const endsWith = (key: string, username: string) => key.endsWith(`.${username}`);

/** Of several users whose names begin or end alike, such as "ann" and "ann.smith", a key is that of the longest name. */
export function ownerOfKey(key: string, userNames: string[]): string | undefined {
  const [byBegin, byEnd] = [beginsWith, endsWith].map((belongsTo) =>
    userNames
      .filter((username) => belongsTo(key, username))
      .reduce<string | undefined>(
        (longest, name) => (longest && longest.length >= name.length ? longest : name),
        undefined,
      ),
  );
  return byBegin ?? byEnd;
}

/** The stored keys of a user. `userNames` are the users known on this device, whether or not the user is among them. */
export function keysOfUser(keys: string[], username: string, userNames: string[]): string[] {
  const known = [username, ...userNames];
  return username ? keys.filter((key) => ownerOfKey(key, known) === username) : [];
}
