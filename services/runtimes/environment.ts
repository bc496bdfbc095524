/** What the client must say when it starts a workshop's server. */
export function environment(name: string): string {
  const value = process.env[name];
  if (!value) throw new Error(`${name} is missing`);
  return value;
}
