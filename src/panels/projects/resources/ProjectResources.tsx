/*
 * Lists what is shared with a project and lets users who can manage it add or remove items.
 * Expanding the section enables loading and the reload triggers in `useProjectResources`;
 * collapsing it disables them. Sharing and removing run through one action runner and then reload
 * the list, so rows are never patched locally. Files open in a preview inside the section, whereas
 * designs and brand kits are announced with an app event that carries project, kind and id.
 */
import { memo, useEffect, useEffectEvent, useState } from 'react'
import { FilePreview } from '../../../files/index.ts'
import { useActionRunner, useLoad, useRefreshOnWindowFocus } from '../../../kit/data/index.ts'
import {
  confirmAction,
  ErrorNotices,
  HelpTrigger,
  IconButton,
  List,
  ListOrStatus,
  Row,
  Section,
  ServiceDownload,
  useToast,
} from '../../../kit/ui/index.ts'
import { emitAppEvent, onAppEvent } from '../../../lib/events.ts'
import { BrandGuide } from './BrandGuide.tsx'
import { INITIAL_PICKER_STATE, ShareResourcePicker } from './ShareResourcePicker.tsx'
import {
  affectsProjectResources,
  toPreviewFile,
  loadProjectResources,
  removeResourceFromProject,
  shareResourceWithProject,
  type ProjectResource,
  type ResourceChangeEvent,
  type ResourceKind,
} from './resources.ts'
import { ResourceThumbnail } from './ResourceThumbnail.tsx'
import './resources.css'

interface ProjectResourcesProps {
  projectId: number
  /** Whether the user can share items with the project, and remove them. */
  canManage?: boolean
}

/**
 * Section with the files, designs and brand kits that are shared with everyone in a project. They
 * load when the section is expanded. The key resets the section when another project is opened.
 */
export default memo(function ProjectResources(props: ProjectResourcesProps) {
  return <SharedProjectResources key={props.projectId} {...props} />
})

function SharedProjectResources({ projectId, canManage = false }: ProjectResourcesProps) {
  const [isOpen, setOpen] = useState(false)
  const [isPicking, setPicking] = useState(false)
  // Lives here and not in the picker, which is unmounted while hidden. Closing and reopening the
  // picker therefore keeps its state.
  const [pickerState, setPickerState] = useState(INITIAL_PICKER_STATE)
  // Only files are stored here, as the other kinds open through the app event.
  const [previewedResource, setPreviewedResource] = useState<ProjectResource | null>(null)
  // Shared by adding and removing: while it is busy, the add button is disabled and the picker is
  // told so. `isBusy` with a key singles out the row that is being removed.
  const action = useActionRunner()
  const toast = useToast()
  const list = useProjectResources(projectId, isOpen)

  const shareItem = (kind: ResourceKind, id: number, name: string | undefined) =>
    action.run('change', name, async () => {
      // A share can succeed and still have issues. Its message then appears as a warning that
      // stays until the user dismisses it, instead of a normal toast.
      const { message, hasNoIssues } = await shareResourceWithProject(projectId, kind, id)
      if (hasNoIssues) toast(message)
      else toast(message, 'warning', 'until-dismissed')
      // Awaited within the action, so that it doesn't finish before the reload does. If sharing
      // fails, neither the toast nor the reload is reached.
      await list.reload()
    })
  const confirmAndRemoveResource = (resource: ProjectResource) => {
    const question = `Remove “${resource.name}” from this project? The original stays in its owner's library.`
    if (!confirmAction(question)) return
    // The key has to match the one passed to `isBusy` for the row. For a design with id 5 it is
    // `remove design 5`, so other rows don't look busy.
    void action.run(`remove ${getResourceKey(resource)}`, resource.name, async () => {
      await removeResourceFromProject(projectId, resource)
      await list.reload()
    })
  }
  // Undefined until the list has loaded, which keeps the number out of the title; a loaded but
  // empty list shows “(0)”.
  const count = list.data?.length
  // Everyone can refresh, but the add button and the picker require `canManage`. Removing an item
  // requires both `canManage` and the item's own `can_remove`, so some rows can lack the delete
  // button even for a manager.
  return (
    <Section
      title={
        count === undefined ? 'Project Files & Creatives' : `Project Files & Creatives (${count})`
      }
      icon="folder"
      className="qv-project-resources"
      toolGroup="planning"
      hidesTitleFromAssistant
      onOpen={() => setOpen(true)}
      onClose={() => setOpen(false)}
    >
      <div className="qv-resource-tools">
        {canManage && (
          <IconButton
            icon="add"
            label="Add existing file, Brand kit or Design"
            aria-expanded={isPicking}
            disabled={action.busy}
            onClick={() => setPicking(!isPicking)}
          />
        )}
        <IconButton
          icon="refresh"
          label="Refresh project resources"
          title="Refresh"
          busy={list.refreshing}
          onClick={() => void list.reload()}
        />
        <HelpTrigger title="About shared project resources">
          <p>
            Everyone with access to this project can open these items. Files are linked to their
            originals. Brand guides and Designs show the revision shared here; share again to
            publish an updated version. Original editing stays with the creator.{' '}
            {canManage
              ? 'Add or remove associations here. Each change saves immediately, separately from the project details.'
              : 'Project associations are managed in Edit Project.'}
          </p>
        </HelpTrigger>
      </div>
      <ErrorNotices actionRunner={action} />
      {canManage && isPicking && (
        <ShareResourcePicker
          projectId={projectId}
          pickerState={pickerState}
          onPickerStateChange={setPickerState}
          busy={action.busy}
          onShare={shareItem}
        />
      )}
      <ListOrStatus
        loadState={list}
        count={count}
        empty={{
          icon: 'folder',
          title: canManage
            ? 'Add files, a Brand kit or Designs for this project.'
            : 'No shared items yet.',
        }}
      >
        <List>
          {list.data?.map((resource) => (
            <SharedResourceRow
              key={getResourceKey(resource)}
              resource={resource}
              onOpen={() =>
                resource.kind === 'file'
                  ? setPreviewedResource(resource)
                  : emitAppEvent('quorvin:open-project-creative', {
                      projectId,
                      kind: resource.kind,
                      id: resource.id,
                    })
              }
              onRemove={
                canManage && resource.can_remove
                  ? () => confirmAndRemoveResource(resource)
                  : undefined
              }
              isRemoving={action.isBusy(`remove ${getResourceKey(resource)}`)}
            />
          ))}
        </List>
      </ListOrStatus>
      {previewedResource && (
        <FilePreview
          file={toPreviewFile(previewedResource)}
          onClose={() => setPreviewedResource(null)}
        />
      )}
    </Section>
  )
}

/**
 * Loads what is shared with a project. While the section is open, reloads it when the user returns to
 * the page, or when another user may have shared something.
 */
function useProjectResources(projectId: number, isOpen: boolean) {
  // Nothing is requested before the section is first expanded, because the load is disabled while
  // it is closed.
  const list = useLoad(
    ['project resources', projectId],
    (signal) => loadProjectResources(projectId, signal),
    { enabled: isOpen, reloadOnPageReturn: true },
  )
  // As an effect event, the handler sees the latest `list` without being a dependency of the
  // effect below. Otherwise the subscription would have to be renewed whenever `list` changes.
  const reloadIfAffected = useEffectEvent((changeEvent: ResourceChangeEvent) => {
    if (affectsProjectResources(changeEvent)) void list.reload()
  })
  // The return value of `onAppEvent` serves as the cleanup of the effect, so collapsing or
  // unmounting the section ends the subscription. A closed section doesn't subscribe at all.
  useEffect(
    () => (isOpen ? onAppEvent('quorvin:resource-changed', reloadIfAffected) : undefined),
    [isOpen],
  )
  useRefreshOnWindowFocus(list.refreshInBackground, isOpen)
  return list
}

interface ResourceRowProps {
  resource: ProjectResource
  /** Whether the resource is being removed from the project. */
  isRemoving: boolean
  /**
   * Runs when the row is opened, and for designs and brand kits also from the “Open in Creatives”
   * button.
   */
  onOpen: () => void
  /**
   * If undefined, the row has no delete button.
   */
  onRemove: (() => void) | undefined
}

/**
 * The actions depend on the kind: a file offers a download if it has a `url`, the other kinds a
 * button that opens them. A brand kit with a snapshot also shows its guide below the row.
 */
function SharedResourceRow({ resource, isRemoving, onOpen, onRemove }: ResourceRowProps) {
  const { kind, name, url, snapshot } = resource
  return (
    <Row
      startContent={
        <span className="qv-resource-picture">
          <ResourceThumbnail resource={resource} />
        </span>
      }
      title={name}
      note={getSharedResourceDescription(resource)}
      onOpen={onOpen}
      actions={
        <>
          {kind === 'file' && url && (
            <ServiceDownload
              href={url}
              tone="quiet"
              size="small"
              aria-label={`Download ${name}`}
              title="Download"
            />
          )}
          {kind !== 'file' && (
            <IconButton
              icon="external"
              label={`Open ${name} in Creatives`}
              title="Open in Creatives"
              onClick={onOpen}
            />
          )}
          {onRemove && (
            <IconButton
              icon="delete"
              label={`Remove ${name} from project`}
              title="Remove from project"
              busy={isRemoving}
              onClick={onRemove}
            />
          )}
        </>
      }
      below={kind === 'brand' && snapshot && <BrandGuide snapshot={snapshot} />}
    />
  )
}

/**
 * Combines kind and id, since `file 5` and `design 5` are different items. The result is used as
 * React key and within the key of the remove action.
 */
const getResourceKey = ({ kind, id }: ProjectResource) => `${kind} ${id}`

/**
 * Files get no note. A design without a page counts as page 1, and an empty or zero revision
 * leaves out the version: page 2 with revision 3 gives “Design · page 2 · version 3”, a brand kit
 * without a revision just “Brand kit”.
 */
function getSharedResourceDescription({ kind, page, revision }: ProjectResource): string | null {
  if (kind === 'file') return null
  const kindLabel = kind === 'brand' ? 'Brand kit' : `Design · page ${page ?? 1}`
  return revision ? `${kindLabel} · version ${revision}` : kindLabel
}
