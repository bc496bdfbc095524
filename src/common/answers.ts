import { entryOf } from "./fields.ts";

/** A page's requests, answered: one entry for each row of its table in a contract.ts. What the page sends is unknown
 * until the entry has read it. */
export type Answers<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends (argument: never) => infer Answer
    ? (argument: unknown) => Answer | Promise<Answer>
    : never;
};

/** The entry of that name, if the page may ask for it. */
export const answerOf = (answers: object, request: string): ((argument: unknown) => unknown) | undefined =>
  entryOf(answers as Readonly<Record<string, (argument: unknown) => unknown>>, request);

/** A page that is told things, by the table of its messages. */
export interface Told<Messages> {
  tell<Name extends keyof Messages & string>(name: Name, value: Messages[Name]): void;
}
