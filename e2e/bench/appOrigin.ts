/** The bench has a page of its own; the app is served beside it. */
export function appOrigin(bench: string | undefined): string {
  const app = new URL(bench!)
  app.port = String(Number(app.port) - 3)
  return app.origin
}
