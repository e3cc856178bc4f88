/** The two forms of a user's keys: "ann.settings.language" and "ann:last_distributor_id". */
const belongsTo = (key: string, username: string) => key.startsWith(`${username}.`) || key.startsWith(`${username}:`);

/** Of several users whose names begin alike, such as "ann" and "ann.smith", a key is that of the longest name. */
export function ownerOfKey(key: string, userNames: string[]): string | undefined {
  return userNames
    .filter((username) => belongsTo(key, username))
    .reduce<string | undefined>(
      (longest, name) => (longest && longest.length >= name.length ? longest : name),
      undefined,
    );
}

/** The stored keys of a user. `userNames` are the users known on this device, whether or not the user is among them. */
export function keysOfUser(keys: string[], username: string, userNames: string[]): string[] {
  const known = [username, ...userNames];
  return username ? keys.filter((key) => ownerOfKey(key, known) === username) : [];
}
