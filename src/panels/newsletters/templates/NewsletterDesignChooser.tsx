/*
 * Leads the user from a list of saved designs to one page of a design, its email preview and
 * finally the import. `selectedId` switches between the list and the form. The form can only
 * import a preview that matches both the selected page and the loaded revision of the design, so a
 * preview has to be requested before the import fields appear. After a successful import, the new
 * template's id and message go to the caller through `onImported`.
 */
import { useRef, useState } from 'react'
import {
  emitResourceChanged,
  useConfirmLeave,
  usePanelAdapter,
} from '../../../kit/context/index.ts'
import { useActionRunner, useForm, usePagedList, useLoadRecord } from '../../../kit/data/index.ts'
import {
  ArtworkImage,
  Button,
  Card,
  Cards,
  EmptyState,
  HintText,
  LoadMoreAtListEnd,
  ListOrStatus,
  HtmlDocumentFrame,
  RecordOrStatus,
  ActionError,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { EditorialProgress } from '../../../publishing/index.ts'
import { ViewHeading } from '../desk/ViewHeading.tsx'
import type { Owner } from '../requests.ts'
import {
  importDesignAsTemplate,
  loadDesign,
  loadDesigns,
  getDesignPageOptions,
  loadDesignPreview,
  type Design,
  type DesignPreview,
} from './templates.ts'

interface DesignChooserProps {
  owner: Owner
  onClose: () => void
  /**
   * Called after the form has been saved, and only if an import returned a template.
   */
  onImported: (templateId: number | string, message: string) => void
}

/** Imports a page of a saved design as an email template, after the user has seen a preview. */
export function NewsletterDesignChooser({ owner, onClose, onImported }: DesignChooserProps) {
  // Null shows the list, an id shows the form for that design. Going back sets it to null after
  // the leave check, which unmounts the form and drops its preview.
  const [selectedId, setSelectedId] = useState<number | null>(null)
  const confirmLeave = useConfirmLeave()
  // Reloads on `creatives`, because the designs are made there and not in the newsletter panel.
  const designs = usePagedList(['designs for newsletters'], loadDesigns, {
    reloadOn: ['creatives'],
  })
  // Waits for a selection. The fallback to 0 only satisfies the parameter type, as `enabled` is
  // false while the id is null. A reload can bring a newer revision of the same design, which
  // makes an existing preview in the form outdated.
  const design = useLoadRecord(
    ['design for newsletters', selectedId],
    (signal) => loadDesign(selectedId ?? 0, signal),
    { enabled: selectedId !== null, reloadOn: ['creatives'] },
  )
  // Reports the selected design, or undefined while the list is shown.
  usePanelAdapter({ selected: { design_id: selectedId ?? undefined }, loading: design.loading })
  return (
    <section className="qv-newsletters-open qv-shape-container" aria-label="Choose a saved design">
      <ViewHeading
        title="Choose a saved design"
        action={
          <Button size="small" tone="quiet" onClick={onClose}>
            Close chooser
          </Button>
        }
      />
      {selectedId === null ? (
        <ListOrStatus
          loadState={designs}
          count={designs.items.length}
          shape="cards"
          empty={
            <EmptyState
              icon="image"
              title="No saved designs found."
              text="Save a static design in Creatives, then return here."
            />
          }
        >
          <Cards className="qv-newsletters-designs" size="small" aria-label="Saved designs">
            {designs.items.map(({ id, title, revision }) => (
              <Card
                key={id}
                picture={
                  <ArtworkImage
                    src={path`/api/creatives/designs/${id}/thumbnail`}
                    alt=""
                    loading="lazy"
                  />
                }
                title={title || `Design #${id}`}
                note={`Saved version ${revision}`}
                onOpen={() => setSelectedId(id)}
              />
            ))}
          </Cards>
          <LoadMoreAtListEnd list={designs} />
        </ListOrStatus>
      ) : (
        <>
          <div>
            <Button
              size="small"
              tone="quiet"
              icon="back"
              onClick={() => confirmLeave(() => setSelectedId(null))}
            >
              Back to designs
            </Button>
          </div>
          <RecordOrStatus loadState={design}>
            {(loadedDesign) => (
              <ImportDesignAsTemplateForm
                key={loadedDesign.id}
                design={loadedDesign}
                owner={owner}
                onImported={onImported}
              />
            )}
          </RecordOrStatus>
        </>
      )}
    </section>
  )
}

/**
 * Takes the types from the chooser's props, so that both stay the same. `onClose` is left out
 * because only the chooser has a close button.
 */
type ChosenDesignProps = Pick<DesignChooserProps, 'owner' | 'onImported'> & { design: Design }

/**
 * Its key is the design's id. Another design therefore starts with page 0, its own title and no
 * preview, whereas a new revision of the same design keeps the page and the typed name.
 */
function ImportDesignAsTemplateForm({ design, owner, onImported }: ChosenDesignProps) {
  // Can't change while a preview is loading or an import is running, because the field is disabled
  // then. The page that was requested is thus still the selected one when its preview arrives.
  const [page, setPage] = useState(0)
  // The last preview received, even if it no longer matches. Read `preview` instead wherever
  // something is shown or imported.
  const [loadedPreview, setLoadedPreview] = useState<DesignPreview | null>(null)
  // Separate from the form's own saving state, so a failed preview is reported below the toolbar
  // and a failed import next to the import button.
  const action = useActionRunner()
  // Ignore the loaded preview if it shows another page or an older version of the design, so that
  // users can only import what they have seen.
  const isCurrent =
    loadedPreview?.source.expected_revision === design.revision &&
    loadedPreview.source.page === page
  // If page 0 of revision 4 was previewed, selecting page 1 hides the preview and the import
  // fields. Selecting page 0 again brings them back without a request. If the design reloads as
  // revision 5, they stay hidden until a new preview has been loaded.
  const preview = isCurrent ? loadedPreview : null
  // Kept outside the form, because `onSaved` only receives the form's values.
  const importedTemplate = useRef<ImportedTemplate | null>(null)
  // The name starts as the design's title and can be edited once a preview is shown.
  const form = useForm(
    { name: design.document.title },
    async ({ name }) => {
      // Without a current preview, `&&` stores null and nothing is imported. This also clears the
      // result of an earlier import, so `onSaved` can't report it a second time.
      importedTemplate.current = preview && (await importDesignAsTemplate(owner, preview, name))
      emitResourceChanged(['newsletters'])
      return { name }
    },
    {
      createsRecord: true,
      // Runs after the submit function has filled the ref. The check for null skips the callback
      // if nothing was imported.
      onSaved() {
        const template = importedTemplate.current
        if (template) onImported(template.id, template.message)
      },
    },
  )
  // True during either request. It locks the page field and shows the progress, while each button
  // is disabled by the other's request and shows its own as busy.
  const isBusy = action.busy || form.saving
  return (
    <form onSubmit={form.submit}>
      <Toolbar className="qv-newsletters-choice">
        <SelectField
          label="Design page"
          assistantFieldName="designPage"
          value={page}
          options={getDesignPageOptions(design)}
          disabled={isBusy}
          onChange={setPage}
        />
        <Button
          tone={preview ? 'secondary' : 'primary'}
          busy={action.busy}
          disabled={form.saving}
          onClick={() =>
            void action.run('preview', async () =>
              setLoadedPreview(await loadDesignPreview(design, page)),
            )
          }
        >
          Preview email layout
        </Button>
      </Toolbar>
      <ActionError>{action.error}</ActionError>
      <EditorialProgress isActive={isBusy} label="Preparing your newsletter design…" />
      {preview && (
        <>
          {preview.warnings.length > 0 && (
            <ul className="qv-newsletters-warnings">
              {preview.warnings.map((warning) => (
                <li key={warning}>{warning}</li>
              ))}
            </ul>
          )}
          <div className="qv-newsletters-beside">
            <div className="qv-newsletters-paper">
              <HtmlDocumentFrame html={preview.html} title="Email template preview" />
            </div>
            <div>
              <TextField {...form.field('name')} label="Template name" maxLength={190} />
              <HintText>
                Importing makes this email template available to your Newsletter team. Its image
                copies will have public email URLs; the source design remains private.
              </HintText>
              <ActionError>{form.error}</ActionError>
              <div>
                <Button
                  type="submit"
                  tone="primary"
                  busy={form.saving}
                  disabled={action.busy || form.values.name.trim() === ''}
                >
                  Import this email template
                </Button>
              </div>
            </div>
          </div>
        </>
      )}
    </form>
  )
}

/**
 * Derived from the import function, so it follows changes to what that function returns.
 */
type ImportedTemplate = Awaited<ReturnType<typeof importDesignAsTemplate>>
