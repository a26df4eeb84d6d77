import { isObjectWithFields, toTextOrEmpty } from '../../../../lib/read.ts'

/**
 * Displays a value that was collected from emails: a text, a list, or an object with the names of
 * its fields.
 */
export function ExportValueView({ value }: { value: unknown }) {
  if (Array.isArray(value))
    return value.map((entry: unknown, index) => (
      <div key={index} className="qv-export-entry">
        <ExportValueView value={entry} />
      </div>
    ))
  if (isObjectWithFields(value))
    return (
      <dl className="qv-export-values">
        {Object.entries(value).map(([name, entry]) => (
          <div key={name}>
            <dt>{name.replaceAll('_', ' ')}</dt>
            <dd>
              <ExportValueView value={entry} />
            </dd>
          </div>
        ))}
      </dl>
    )
  return typeof value === 'boolean' ? String(value) : toTextOrEmpty(value)
}
