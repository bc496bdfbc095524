/** A table of requests: each a function from its argument to its answer. */
export type Requests<T> = { [Name in keyof T]: (argument: never) => unknown };

/** What the shell puts into its own pages as `window.tovik`; tests put a recorded one in its place. */
export interface PageBridge {
  request(name: string, argument?: unknown): Promise<unknown>;
  /** Answers the end of the subscription. */
  on(name: string, listener: (value: never) => void): () => void;
}

export interface Bridge<Asked extends Requests<Asked>, Told> {
  /** Fails with the text for the user when the main process refuses. */
  request<Name extends keyof Asked & string>(
    name: Name,
    ...argument: Parameters<Asked[Name]>
  ): Promise<ReturnType<Asked[Name]>>;
  on<Name extends keyof Told & string>(name: Name, listener: (value: Told[Name]) => void): () => void;
}

/** The page's way to the main process, with the types of its tables in a contract.ts:
 * `bridge<HallRequests, HallMessages>()`. */
export function bridge<Asked extends Requests<Asked>, Told>(): Bridge<Asked, Told> {
  const { tovik } = globalThis as unknown as { tovik: PageBridge };
  return {
    // The main process answers by the same tables.
    request: (name, ...argument) => tovik.request(name, argument[0]) as Promise<never>,
    on: (name, listener) => tovik.on(name, listener),
  };
}
