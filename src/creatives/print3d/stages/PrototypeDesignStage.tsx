/*
 * Lays out the first description of an object: the idea and its references side by side, then
 * optional sections for design questions, a simple shape, and notes with links. The sections don't
 * pass data to each other. Each one reads the parts of the shared draft that it needs and writes
 * its changes back there, so an edit in one can show up in another. Pictures are only summarized
 * here, and the buttons for them lead to the stage "References & mockups".
 */
import {
  ArtworkImage,
  Badge,
  Button,
  ErrorNotices,
  HintText,
  SelectField,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { useSaveItemAndReloadList } from '../../items/useSaveItemAndReloadList.ts'
import { getLinkSelectOptions, useCompanyAndProjectOptions } from '../../links.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { getPrototypeIdeaPrompt } from '../prompts.ts'
import { MAX_NOTES, getSourcePictureId } from '../prototype.ts'
import { usePrototypeBriefField, usePrototypeDraft, usePrototypeActions } from '../usePrototype.ts'
import { BriefQuestions, PrototypeBriefTextField } from './PrototypeBriefTextField.tsx'
import { ReferencePicture } from './ReferencePicture.tsx'
import { PrototypeShapeForm } from './PrototypeShapeForm.tsx'

/** The step of the 3D prototype editor in which the user describes the object. */
export function PrototypeDesignStage() {
  return (
    <div className="qv-print-stage">
      <div>
        <h3>Start with the object.</h3>
        <HintText>
          Make a useful part, a miniature, a model building, or something new. Start with a
          description or picture, and add exact details only if you need them.
        </HintText>
      </div>
      <div className="qv-print-columns">
        <PrototypeIdeaForm />
        <PrototypeReferencesSummary />
      </div>
      <CreativeTaskStep
        title="Purpose, fit & design details"
        hint="Optional — add only what you know"
      >
        <BriefQuestions />
      </CreativeTaskStep>
      <SimpleShapeSection />
      <CreativeTaskStep
        title="Notes & organization"
        hint="Keep decisions and optional company or project links"
      >
        <PrototypeNotesAndLinks />
      </CreativeTaskStep>
    </div>
  )
}

const TYPES = [
  { value: '', label: 'Choose if helpful' },
  { value: 'part', label: 'Part or invention' },
  { value: 'figure', label: 'Figure or miniature' },
  { value: 'building', label: 'Building or scenery' },
  { value: 'other', label: 'Another object' },
] as const

const DEFAULT_EXAMPLE = 'For example: a small robot that matches my reference pictures'
/**
 * Holds examples only for the types that need their own. `part` gets the clip for a rail, while
 * `figure`, `other` and an unset type have no entry and fall back to `DEFAULT_EXAMPLE`. A new type
 * therefore works without an entry.
 */
const EXAMPLES: Readonly<Record<string, string>> = {
  part: 'For example: a clip that fits a 22 mm rail',
  building: 'For example: a small house with a removable roof',
}

/**
 * Collects the object type and the description, then offers two ways on: to the pictures, or to
 * the assistant. The type also selects the example in the empty description field.
 */
function PrototypeIdeaForm() {
  const { busy, prefillChat } = useStudio()
  const { runExclusive, itemEditor, showStage } = usePrototypeActions()
  const [type = '', setType] = usePrototypeBriefField('object_type')
  const hasReferences = usePrototypeDraft(({ references }) => references.length > 0)
  const save = useSaveItemAndReloadList(itemEditor)
  // Saving and filling in the chat run as one task inside `runExclusive`. `void` marks the promise
  // as deliberately not awaited, because a click handler has no use for it.
  const savePrototypeAndAskAssistant = () =>
    void runExclusive(async () => {
      // The save has to finish first, because the prompt names the prototype by the `id` and
      // `revision` that it returns. If it rejects, the next line isn't reached and the chat stays
      // unchanged.
      const { id, revision } = await save()
      prefillChat(getPrototypeIdeaPrompt(id, revision))
    })
  return (
    <section aria-label="Your idea">
      <h4>Your idea</h4>
      <SelectField
        label="What kind of object?"
        aria-label="Object type"
        value={type}
        options={TYPES}
        onChange={setType}
      />
      <PrototypeBriefTextField
        name="description"
        label="What would you like to make?"
        limit={4000}
        rows={4}
        placeholder={EXAMPLES[type] ?? DEFAULT_EXAMPLE}
      />
      <Toolbar>
        <Button tone="primary" disabled={busy} onClick={() => showStage('References & mockups')}>
          {hasReferences ? 'Manage pictures & mockups' : 'Add a picture or make a mockup'}
        </Button>
        <Button disabled={busy} icon="sparkles" onClick={savePrototypeAndAskAssistant}>
          Help me shape the idea
        </Button>
      </Toolbar>
    </section>
  )
}

/**
 * Shows the picture selected for model generation in a large view and the other references as a
 * strip of small buttons. All buttons open the same stage, not a particular picture. The badge
 * counts all references, including the selected one.
 */
function PrototypeReferencesSummary() {
  const { showStage } = usePrototypeActions()
  const references = usePrototypeDraft((prototype) => prototype.references)
  const sourcePictureId = usePrototypeDraft(getSourcePictureId)
  const openReferencesStage = () => showStage('References & mockups')
  // Numbers are assigned before the selected picture is filtered out, so they keep matching the
  // position in `references`. With pictures A, B and C, of which B is selected, the strip shows
  // "Reference 1" and "Reference 3". Filtering first would turn C into number 2. Without a
  // selected picture, all of them stay in the strip.
  const otherReferences = references
    .map(({ file_id }, index) => ({ fileId: file_id, number: index + 1 }))
    .filter(({ fileId }) => fileId !== sourcePictureId)
  return (
    <section aria-label="Your references">
      <h4>
        Your references <Badge>{references.length}</Badge>
      </h4>
      {sourcePictureId ? (
        <>
          <ReferencePicture fileId={sourcePictureId} alt="Selected object reference" />
          <HintText>Selected for model generation</HintText>
        </>
      ) : (
        <HintText>Add a picture of the whole object to guide its shape.</HintText>
      )}
      {otherReferences.length > 0 && (
        <div className="qv-print-strip">
          {otherReferences.map(({ fileId, number }) => (
            <button
              key={fileId}
              type="button"
              aria-label={`Review reference ${number}`}
              onClick={openReferencesStage}
            >
              <ArtworkImage
                loading="lazy"
                src={path`/api/creatives/artwork/${fileId}/preview`}
                alt=""
              />
              <small>Reference {number}</small>
            </button>
          ))}
        </div>
      )}
      <div>
        <Button size="small" onClick={openReferencesStage}>
          {references.length > 0 ? 'Review references' : 'Add your first picture'}
        </Button>
      </div>
    </section>
  )
}

/**
 * Offers the form for a simple shape as an alternative to a generated or imported model. The
 * button only sets `model_mode` to `simple`; the form then appears because the mode in the draft
 * has changed.
 */
function SimpleShapeSection() {
  const { busy } = useStudio()
  const [mode, setMode] = usePrototypeBriefField('model_mode')
  // A model file outranks the mode. As soon as the draft has one, the button is disabled and the
  // shape form is hidden, even if `model_mode` is still `simple`.
  const hasModel = usePrototypeDraft(({ mesh_file_id }) => Boolean(mesh_file_id))
  // If `mode` isn't set, the prototype has a simple shape, too.
  const hasSimpleShape = !hasModel && mode !== 'concept'
  return (
    <CreativeTaskStep
      title="Use a simple editable shape"
      hint="Advanced shortcut for a block, cylinder, tube, tray or bracket"
    >
      <HintText>
        Best for simple parts you size yourself. If you’re working from a picture, your object can
        stay a concept until you create its STL.
      </HintText>
      <div>
        <Button size="small" disabled={busy || hasModel} onClick={() => setMode('simple')}>
          Start with a simple shape
        </Button>
      </div>
      {hasSimpleShape && <PrototypeShapeForm />}
    </CreativeTaskStep>
  )
}

const MISSING = 'Previously linked item — unavailable in this list'

/**
 * Edits fields of the prototype itself rather than of its design brief, so it uses `change`
 * instead of `usePrototypeBriefField`. Each update copies the prototype that `change` passes in
 * and replaces one field, which keeps the other fields intact. Only edits to the notes name an
 * undo step.
 */
function PrototypeNotesAndLinks() {
  const { change } = usePrototypeActions()
  const { notes, company_id, project_id } = usePrototypeDraft((prototype) => ({
    notes: prototype.notes,
    company_id: prototype.company_id,
    project_id: prototype.project_id,
  }))
  // Each list can be missing, and its select is disabled for as long as it is. The link in the
  // draft isn't touched by that: the current id is still passed to `getLinkSelectOptions`,
  // together with the text for an item that the list lacks.
  const { load, companies, projects } = useCompanyAndProjectOptions()
  return (
    <div data-panel-section="Prototype notes and links" className="qv-print-stage">
      <TextAreaField
        label="Design notes"
        assistantFieldName="cad_notes"
        rows={6}
        maxLength={MAX_NOTES}
        placeholder="Purpose, material, required fit, measurements to confirm…"
        value={notes}
        onChange={(notes) =>
          change((prototype) => ({ ...prototype, notes }), { undoStep: 'notes' })
        }
      />
      <ErrorNotices loadState={load} />
      <SelectField
        label="Company / client"
        disabled={!companies}
        value={company_id}
        options={getLinkSelectOptions(companies, company_id, MISSING)}
        onChange={(id) => change((prototype) => ({ ...prototype, company_id: id }))}
      />
      <SelectField
        label="Project"
        disabled={!projects}
        value={project_id}
        options={getLinkSelectOptions(projects, project_id, MISSING)}
        onChange={(id) => change((prototype) => ({ ...prototype, project_id: id }))}
      />
      <HintText>
        These links organize your private prototype. They do not share it with other project
        members.
      </HintText>
    </div>
  )
}
