/** Returns the origin of the app, which is served three ports below the benchmark's own page. */
export function getAppOrigin(benchmarkUrl: string | undefined): string {
  const app = new URL(benchmarkUrl!)
  app.port = String(Number(app.port) - 3)
  return app.origin
}
