/*
 * Shows a CSV import one screen at a time: file selection, column mapping, progress and
 * completion. The components keep no state of their own; they draw what the `state` prop contains,
 * and their buttons call its methods. `loadPreview` sets the preview and the detected columns,
 * which replaces file selection with the mapping, and `startImport` then sends the file with the
 * mapped columns. `reset` leads back from the mapping or the completion screen to file selection.
 */
import { ArrowRight } from 'lucide-react'
import {
  Button,
  EmptyState,
  ErrorNotices,
  SelectFilesButton,
  PlainList,
  Select,
  Spinner,
  Toolbar,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { IMPORT_WELCOME } from '../intro.ts'
import { IMPORT_FIELDS, getSampleRowNameAndDetails, type ImportPreview } from './csvImport.ts'
import type { ImportState } from './useBusinessCsvImport.ts'

/** Imports a list of businesses from a CSV file. */
export function BusinessCsvImport({ state }: { state: ImportState }) {
  const { step, preview, action } = state
  if (step === 'done') return <ImportDone onAgain={state.reset} />
  // This check and the one for `done` must come before the one for `preview`, because the preview
  // stays set during and after the import. In another order, the mapping would never give way to
  // the progress or the completion screen.
  if (step === 'importing')
    return (
      <div className="qv-market-progress" role="status" aria-label="Importing...">
        <Spinner />
        <div>
          <b>Importing...</b>
          <p>Saving rows and starting enrichment in the background.</p>
        </div>
      </div>
    )
  // A failed import also ends up here: the step is no longer `importing`, while the preview and
  // the selected columns are still there, so the user sees the error below the mapping and can try
  // again.
  if (preview) return <CsvColumnMapping state={state} preview={preview} />
  // Selecting a file only stores it; the preview is requested by the second button. The welcome
  // gives way as soon as there is a file or an error.
  return (
    <>
      <Toolbar>
        <SelectFilesButton
          accept=".csv,.txt"
          disabled={action.busy}
          onFiles={([file]) => state.selectFile(file ?? null)}
        >
          Select CSV file
        </SelectFilesButton>
        <span>{state.file?.name}</span>
      </Toolbar>
      {state.file && (
        <div>
          <Button tone="primary" busy={action.busy} onClick={() => void state.loadPreview()}>
            {action.busy ? 'Reading file...' : 'Preview & Map Columns'}
          </Button>
        </div>
      )}
      <ErrorNotices actionRunner={action} />
      {!action.error && !state.file && <ToolWelcome content={IMPORT_WELCOME} />}
    </>
  )
}

function CsvColumnMapping({ state, preview }: { state: ImportState; preview: ImportPreview }) {
  const { columns, action, file } = state
  const { total_rows, headers, sample_rows: samples } = preview
  // Choosing the skip option stores an empty string for the field instead of removing its key. For
  // `name`, that disables the import button, since every import needs a name column.
  const options = [
    { value: '', label: '— skip —' },
    ...headers.map((header) => ({ value: header, label: header })),
  ]
  return (
    <>
      <div className="qv-market-results-head">
        <p>
          <b>{total_rows}</b> rows detected in <i>{file?.name}</i>
        </p>
        <Button tone="quiet" size="small" icon="back" onClick={state.reset}>
          Back
        </Button>
      </div>
      <section className="qv-market-block">
        <h4>Map your columns</h4>
        <p>
          Quorvin auto-detected these matches. Fix any that are wrong. Leave blank to skip that
          field.
        </p>
        <ul className="qv-market-columns">
          {IMPORT_FIELDS.map((name) => (
            <li key={name}>
              <span>{titleCaseKey(name)}</span>
              <ArrowRight size={16} aria-hidden="true" />
              <Select
                aria-label={`Map ${name}`}
                // The assistant knows the field by this name. It isn't evaluated as code.
                assistantFieldName="importColumnMap[field] || ''"
                value={columns[name] ?? ''}
                onChange={(column) => state.mapColumn(name, column)}
                options={options}
              />
            </li>
          ))}
        </ul>
      </section>
      {samples.length > 0 && (
        <section className="qv-market-block">
          <h4>PREVIEW (first {samples.length} rows as mapped)</h4>
          <PlainList>
            {samples.map((row, index) => {
              // Uses the current selection, so the samples change with each mapping. With `name`
              // mapped to "Company" and `city` to "Town", a row shows "Harbor Flats · Port Alder";
              // `rest` brings its own leading separator.
              const { name, rest } = getSampleRowNameAndDetails(row, columns)
              // The index keeps keys unique when names repeat, as they do when no name column is
              // mapped.
              return (
                <li key={`${name} ${index}`}>
                  <b>{name}</b>
                  {rest}
                </li>
              )
            })}
          </PlainList>
        </section>
      )}
      <ErrorNotices actionRunner={action} />
      <Toolbar>
        <Button
          tone="primary"
          icon="upload"
          disabled={!columns.name}
          onClick={() => void state.startImport()}
        >
          Import & Enrich {total_rows} Rows
        </Button>
        {!columns.name && (
          <small>
            Map the <b>name</b> field to continue
          </small>
        )}
      </Toolbar>
    </>
  )
}

const ImportDone = ({ onAgain }: { onAgain: () => void }) => (
  <EmptyState
    icon="check"
    title="Import complete"
    text={
      <>
        Your leads have been imported. Quorvin is now looking up each business in Google Places,
        then enriching emails, LinkedIn, and social profiles in the background. Check the{' '}
        <b>All Saved Research</b> section to monitor enrichment progress and view results.
      </>
    }
    action={<Button onClick={onAgain}>Import Another File</Button>}
  />
)
