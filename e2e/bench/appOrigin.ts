/** Returns the origin of the app, which is served three ports below the benchmark's own page. */
export function appOrigin(bench: string | undefined): string {
  const app = new URL(bench!)
  app.port = String(Number(app.port) - 3)
  return app.origin
}
