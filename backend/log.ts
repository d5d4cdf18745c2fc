/** Logs the stack alone: an error's other members may hold a query's values, tokens and codes among them. */
export function logFailure(what: string, error: unknown): void {
  console.error(`${what} failed: ${error instanceof Error ? error.stack : 'no reason given'}`)
}
