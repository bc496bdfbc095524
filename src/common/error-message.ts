/** The text of whatever was thrown, or `otherwise` when it has none. */
export function errorMessage(error: unknown, otherwise = "请求失败"): string {
  const text = error instanceof Error ? error.message : typeof error === "string" ? error : "";
  return text || otherwise;
}

/** The code of a failure, such as the file system's `ENOENT`. */
export function errorCode(error: unknown): string | undefined {
  const code = error instanceof Error && "code" in error ? error.code : undefined;
  return typeof code === "string" ? code : undefined;
}

export const isMissing = (error: unknown): boolean => errorCode(error) === "ENOENT";

/** For a `catch` that takes a missing file as no answer and passes every other failure on. */
export function missingIs<T>(value: T): (error: unknown) => T {
  return (error) => {
    if (isMissing(error)) return value;
    throw error;
  };
}
