/*
 * Renders the settings for a picture's brief and the list of its revisions. The sections share one
 * imageStudio object: they show values from its brief and send changes back through its functions,
 * mostly as partial updates with editBrief. While isLocked is true, the fields are disabled. Local
 * state covers only the display, namely which section is expanded and whether the asset dialog is
 * open. Shape, model and output depend on each other, so changing one of them can reset another.
 */
import { ChevronRight } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import {
  AuthImage,
  Button,
  Card,
  Cards,
  TextAreaWithDictation,
  HintText,
  IconButton,
  EmptyState,
  ListOrStatus,
  Notice,
  Select,
  SelectField,
  TextField,
} from '../../kit/ui/index.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { formatDateTime } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'
import { AssetLibraryDialog } from '../assets/AssetLibrary.tsx'
import type { ArtworkFile } from '../assets/library.ts'
import { useWorkspaceItems } from '../items/useCreativeWorkspace.ts'
import {
  ASPECTS,
  IMAGE_TYPES,
  MAX_PROMPT_LENGTH,
  MAX_REFERENCES,
  REFERENCE_TYPES,
  ROLES,
  type ImageModel,
  type ImageReference,
  type ImageRevision,
} from './images.ts'
import type { ImageStudioState } from './useImageStudio.ts'

interface SettingsProps {
  imageStudio: ImageStudioState
}

/**
 * Settings for the picture to generate, in four sections. Only one of them is expanded at a time.
 */
export function ImageSettings({ imageStudio }: SettingsProps) {
  // One name for all sections instead of a flag for each, so that expanding one collapses the
  // other. Null means that all are collapsed.
  const [openSection, setOpenSection] = useState<string | null>('details')
  // The headers are disabled during dictation, so that the user can't collapse the section with
  // the description while speaking into it.
  const getSectionProps = (name: string) => ({
    isOpen: openSection === name,
    disabled: imageStudio.isDictating,
    // With "details" expanded, a click on the "model" header stores "model", and a second click on
    // it stores null.
    onToggle: () => setOpenSection(openSection === name ? null : name),
  })
  const { references } = imageStudio.work.brief
  // Until the revisions have loaded, the section title counts 0.
  const { data: revisions = [] } = imageStudio.revisions
  return (
    <section aria-label="Image settings">
      <CollapsibleSection title="Image details" {...getSectionProps('details')}>
        <ImageDetailsFields imageStudio={imageStudio} />
      </CollapsibleSection>
      <CollapsibleSection
        title={`Brand & inspiration (${references.length})`}
        {...getSectionProps('brand')}
      >
        <BrandAndReferenceSettings imageStudio={imageStudio} />
      </CollapsibleSection>
      <CollapsibleSection title="Model & output" {...getSectionProps('model')}>
        <ImageOutputSettings imageStudio={imageStudio} />
      </CollapsibleSection>
      <CollapsibleSection
        title={`Revisions (${revisions.length})`}
        {...getSectionProps('revisions')}
      >
        <ImageRevisionList imageStudio={imageStudio} />
      </CollapsibleSection>
    </section>
  )
}

interface CollapsibleSectionProps {
  title: string
  isOpen: boolean
  /**
   * Blocks only the header button. The content of the section has to disable its own fields.
   */
  disabled: boolean
  onToggle: () => void
  children: ReactNode
}

/**
 * Keeps no state of its own: the parent owns isOpen, because expanding one section has to collapse
 * another.
 */
const CollapsibleSection = ({
  title,
  isOpen,
  disabled,
  onToggle,
  children,
}: CollapsibleSectionProps) => (
  <div className="qv-image-fold">
    <h4>
      <button
        type="button"
        aria-expanded={isOpen}
        disabled={disabled}
        data-qv-shape-preserve=""
        onClick={onToggle}
      >
        {title}
        <ChevronRight size={16} aria-hidden />
      </button>
    </h4>
    <AnimatedCollapse open={isOpen}>
      <div>{children}</div>
    </AnimatedCollapse>
  </div>
)

function ImageDetailsFields({ imageStudio }: SettingsProps) {
  // Each field passes only its own property to editBrief, so an edit here relies on editBrief to
  // keep the rest of the brief.
  const { work, editBrief, isLocked, setDictating } = imageStudio
  const { brief } = work
  return (
    <>
      <TextField
        label="Image name"
        maxLength={190}
        value={brief.title}
        disabled={isLocked}
        onChange={(title) => editBrief({ title })}
      />
      <SelectField
        label="Image type"
        options={IMAGE_TYPES}
        value={brief.image_type}
        disabled={isLocked}
        onChange={(image_type) => editBrief({ image_type })}
      />
      <TextAreaWithDictation
        label="Description"
        rows={5}
        maxLength={MAX_PROMPT_LENGTH}
        dictation={{ label: 'Dictate image description', onBusy: setDictating }}
        value={brief.prompt}
        disabled={isLocked}
        onChange={(prompt) => editBrief({ prompt })}
      />
      <ImprovePromptButton imageStudio={imageStudio} />
    </>
  )
}

/** Improves the description. The same button then restores the user's own text. */
function ImprovePromptButton({ imageStudio }: SettingsProps) {
  const { work, isLocked, promptImprovement } = imageStudio
  // The label and the click handler both follow canRestorePrompt, and have to change together, or
  // the button would do something other than it says.
  const { canRestorePrompt, isImprovingPrompt, improvePrompt, restorePrompt } = promptImprovement
  // While an improvement is running, the button shows a progress text instead of this label. A
  // description of only spaces disables the button in both of its roles.
  const label = canRestorePrompt ? 'Restore original prompt' : 'Improve image prompt'
  return (
    <Button
      size="small"
      icon="sparkles"
      busy={isImprovingPrompt}
      disabled={isLocked || !work.brief.prompt.trim()}
      onClick={canRestorePrompt ? restorePrompt : improvePrompt}
    >
      {isImprovingPrompt ? 'Improving the prompt…' : label}
    </Button>
  )
}

function BrandAndReferenceSettings({ imageStudio }: SettingsProps) {
  // Choosing a brand goes through chooseBrand, unlike the other changes to the brief in this
  // section, which use editBrief.
  const { work, editBrief, isLocked, chooseBrand, showError } = imageStudio
  const { brand_id, references } = work.brief
  const [isPicking, setPicking] = useState(false)
  const { data: items = [] } = useWorkspaceItems()
  // Closes the dialog first, whatever the outcome, so that an error message isn't hidden behind
  // it. Choosing a picture that is already a reference changes nothing and shows no message. The
  // maximum number isn't checked here, because the button that opens the dialog is disabled once
  // it is reached.
  const addReferenceImage = ({ id, mime, title, name }: ArtworkFile) => {
    setPicking(false)
    // The dialog isn't told which types are allowed, so the chosen file is checked here.
    if (!REFERENCE_TYPES.includes(mime))
      showError('Use a PNG, JPEG or WebP reference for image generation.')
    else if (!references.some((each) => each.id === id))
      editBrief({ references: [...references, { id, name: title || name, role: 'Style' }] })
  }
  // Finds the reference by object identity, not by ID, so it must come from the current list. Only
  // that entry is replaced by a copy with the new role; the others and their order stay the same.
  const changeReferenceRole = (reference: ImageReference, role: ImageReference['role']) =>
    editBrief({
      references: references.map((each) => (each === reference ? { ...each, role } : each)),
    })
  return (
    <>
      <SelectField<number | null>
        label="Brand kit"
        options={[
          { value: null, label: 'No brand kit' },
          ...items
            .filter(({ kind }) => kind === 'brand')
            .map(({ id, name }) => ({ value: id, label: name })),
        ]}
        value={brand_id}
        disabled={isLocked}
        onChange={chooseBrand}
      />
      {references.map((reference) => {
        // Uses || rather than ??, so that an empty name gets the fallback too. The role field
        // needs it for its accessible label.
        const name = reference.name || 'Reference image'
        return (
          <div key={reference.id} className="qv-image-reference">
            <AuthImage
              fileId={reference.id}
              src={path`/api/files/${reference.id}/preview`}
              alt=""
            />
            <span>{name}</span>
            <Select
              aria-label={`What ${name} is for`}
              options={ROLES}
              value={reference.role}
              disabled={isLocked}
              onChange={(role) => changeReferenceRole(reference, role)}
            />
            <IconButton
              icon="close"
              label={`Remove ${reference.name || 'reference'}`}
              disabled={isLocked}
              onClick={() =>
                editBrief({ references: references.filter((each) => each !== reference) })
              }
            />
          </div>
        )
      })}
      <Button
        size="small"
        icon="add"
        disabled={isLocked || references.length >= MAX_REFERENCES}
        onClick={() => setPicking(true)}
      >
        Add reference
      </Button>
      {isPicking && (
        <AssetLibraryDialog
          chooseLabel="Use as reference"
          onChoose={addReferenceImage}
          onClose={() => setPicking(false)}
        />
      )}
    </>
  )
}

function ImageOutputSettings({ imageStudio }: SettingsProps) {
  const { work, editBrief, isLocked, messages } = imageStudio
  const { brief } = work
  const { data: models = [], error, reload } = imageStudio.models
  // Undefined for "auto", while the models are loading, and for a model that isn't in the list. In
  // these cases the model field shows "auto", all shapes are offered, and the output field is
  // hidden.
  const model = models.find(({ id }) => id === brief.model)
  const chooseModel = (id: string) => {
    // Undefined for "auto".
    const newModel = models.find((each) => each.id === id)
    // The shape survives only if the new model has an output for it. With 16:9 chosen, a model
    // that offers only 1:1 and 4:3 changes the shape to 1:1, and so does "auto", for which there
    // is no model to ask. The output is cleared each time, because its key comes from the outputs
    // of the previous model.
    const canKeepAspect = newModel && supportsAspectRatio(newModel, brief.aspect)
    editBrief({ model: id, output: '', aspect: canKeepAspect ? brief.aspect : '1:1' })
  }
  return (
    <>
      <SelectField
        label="Image shape"
        options={ASPECTS.filter(({ value }) => !model || supportsAspectRatio(model, value))}
        value={brief.aspect}
        disabled={isLocked}
        onChange={(aspect) => editBrief({ aspect, output: '' })}
      />
      <SelectField
        label="Image model"
        options={[
          { value: 'auto', label: 'Let Quorvin choose' },
          ...models.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        value={model ? brief.model : 'auto'}
        disabled={isLocked}
        onChange={chooseModel}
      />
      {error && (
        <Notice tone="error" onRetry={() => void reload()}>
          {error}
        </Notice>
      )}
      {messages.assistantReason && <HintText>{messages.assistantReason}</HintText>}
      {model ? (
        <>
          <SelectField
            label="Preferred output"
            options={[
              { value: '', label: 'Default for draft / final' },
              ...model.outputs
                .filter(({ aspect }) => aspect === brief.aspect)
                .map(({ key, label }) => ({ value: key, label })),
            ]}
            value={brief.output}
            disabled={isLocked}
            onChange={(output) => editBrief({ output })}
          />
          <HintText>Up to {model.references} references.</HintText>
        </>
      ) : (
        <HintText>
          Quorvin will choose from your account’s available models based on this description and
          references.
        </HintText>
      )}
      <SelectField
        label="Background"
        options={[
          { value: 'auto', label: 'Let the image decide' },
          { value: 'opaque', label: 'Solid / scene background' },
          { value: 'transparent', label: 'Transparent' },
        ]}
        value={brief.background}
        disabled={isLocked}
        onChange={(background) => editBrief({ background })}
      />
    </>
  )
}

/**
 * One matching output is enough, whatever its stage. The output field then lists only the outputs
 * with the chosen aspect, which is why a change of shape clears the chosen output.
 */
const supportsAspectRatio = ({ outputs }: ImageModel, aspect: string) =>
  outputs.some((output) => output.aspect === aspect)

/**
 * The refresh button stays outside ListOrStatus, so that it doesn't depend on whether there are
 * revisions to list.
 */
function ImageRevisionList({ imageStudio }: SettingsProps) {
  const { revisions } = imageStudio
  // The default covers the time before the first load. ListOrStatus gets the load state as well,
  // so it can tell an empty list from one that hasn't arrived.
  const { data = [] } = revisions
  return (
    <>
      <ListOrStatus
        loadState={revisions}
        count={data.length}
        empty={<EmptyState title="Your generated revisions will appear here." />}
      >
        <Cards size="small">
          {data.map((revision) => (
            <ImageRevisionCard key={revision.id} revision={revision} imageStudio={imageStudio} />
          ))}
        </Cards>
      </ListOrStatus>
      <Button
        tone="quiet"
        size="small"
        icon="refresh"
        busy={revisions.refreshing}
        onClick={() => void revisions.reload()}
      >
        Refresh revisions
      </Button>
    </>
  )
}

function ImageRevisionCard({
  revision,
  imageStudio: { work, isLocked, showRevision },
}: SettingsProps & { revision: ImageRevision }) {
  // The file ID is null for a revision without a picture. Such a card can't be opened, and the
  // null check for `selected` keeps it from being marked when nothing is previewed, as both IDs
  // would be null then.
  const { title, file_id, output, status, created_at } = revision
  // Any stage other than "final" is labeled as a draft, including a missing one.
  const stage = output.stage === 'final' ? 'Final' : 'Draft'
  // Empty parts are filtered out before joining, so a revision without a size shows just its date
  // and status, with no separator left over.
  const note = [formatDateTime(created_at), titleCaseKey(status), output.size]
  const picture = file_id && (
    <AuthImage fileId={file_id} src={path`/api/files/${file_id}/preview`} alt="" loading="lazy" />
  )
  return (
    <Card
      title={`${stage} · ${title}`}
      note={note.filter(Boolean).join(' · ')}
      selected={file_id !== null && file_id === work.previewFileId}
      openLabel={`Preview ${title} ${stage}`}
      picture={picture}
      {...(file_id && !isLocked && { onOpen: () => showRevision(revision) })}
    />
  )
}
