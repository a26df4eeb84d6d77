export function EmailFormExportResults({ uuid }: { uuid: string }) {
  return <span>{uuid}</span>
}
