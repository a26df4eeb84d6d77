import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import {
  ActionError,
  Button,
  EmptyState,
  HintText,
  List,
  Notice,
  Row,
  Section,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { SaveFirstVersion } from '../../kit/SaveFirstVersion.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { AddCopyTargetForm } from './AddCopyTargetForm.tsx'
import {
  getDestinationLabel,
  loadDesignCopies,
  type AvailableTargets,
  type CopyPreviews,
} from './designCopies.ts'
import { PreviousCopies } from './PreviousCopies.tsx'
import { useDesignCopier } from './useDesignCopier.ts'
import { useAvailableTargets } from './useAvailableTargets.ts'

/**
 * Lets the user copy a saved version of the design to targets in other tools, for example to a
 * certain newsletter and a certain project. The service calls this a handoff.
 */
export default function Connections() {
  const { id, revision, page, dirty } = useOpenDesignState((state) => ({
    id: state.saved?.id,
    revision: state.saved?.revision ?? 0,
    page: state.page,
    dirty: state.dirty,
  }))
  return (
    <>
      <CreativeTaskHeader section="Connections" />
      {id ? (
        <CreativeConnections key={id} id={id} revision={revision} page={page} dirty={dirty} />
      ) : (
        <SaveFirstVersion section="Connections" />
      )}
    </>
  )
}

interface CreativeConnectionsProps {
  id: number
  revision: number
  page: number
  dirty: boolean
}

function CreativeConnections({ id, revision, page, dirty }: CreativeConnectionsProps) {
  const { prefillChat, scope, setTabStatus } = useStudio()
  const availableTargets = useAvailableTargets()
  const previousCopies = useLoad(['handoffs', id], (signal) => loadDesignCopies(id, signal), {
    reloadOn: ['creatives'],
  })
  const copier = useDesignCopier(scope, id, revision)
  const { run, busy, isBusy, error } = useActionRunner()
  const isDisabled = busy || dirty
  usePanelAdapter({
    view: 'Connections',
    selected: { design_id: id, revision, page },
    draft: {
      destinations: JSON.stringify(copier.targets),
      handoff_result: copier.lastResultMessage,
    },
    loading: busy,
    guidance: GUIDANCE,
  })

  /**
   * Runs an action, and disables all other actions of the Creatives panel until it has finished.
   */
  const runExclusive = (name: string, action: () => Promise<unknown>) =>
    void run(name, async () => {
      setTabStatus('Designs', { busy: true })
      try {
        await action()
      } finally {
        setTabStatus('Designs', { busy: false })
      }
    })

  const createCopiesAndReloadList = async () => {
    await copier.createCopies()
    await previousCopies.reload()
  }

  return (
    <>
      <HintText>
        Send saved revision {revision} to an existing workspace. Each destination keeps its own
        editing, approval and publishing controls.
      </HintText>
      {dirty && <HintText>Save or discard your design draft before preparing a handoff.</HintText>}
      <CreativeTaskStep
        number={1}
        open
        title="Choose where it goes"
        hint="Select a workspace and add it to your list."
      >
        {availableTargets.error && (
          <Notice tone="error" onRetry={() => void availableTargets.reload()}>
            {availableTargets.error}
          </Notice>
        )}
        <AddCopyTargetForm
          availableTargets={availableTargets.data}
          page={page}
          disabled={isDisabled}
          isFull={copier.isFull}
          onAdd={copier.addTarget}
        />
      </CreativeTaskStep>
      <CreativeTaskStep
        number={2}
        open
        title="Review your destinations"
        hint={`${copier.targets.length} selected · Review before making any copies`}
      >
        {copier.targets.length === 0 ? (
          <EmptyState
            title="No destinations selected"
            text="Choose a workspace above and add it here."
          />
        ) : (
          <List>
            {copier.targets.map((target, index) => (
              <Row
                // oxlint-disable-next-line react/no-array-index-key -- The same destination can be added twice.
                key={index}
                title={getTargetLabel(target, availableTargets.data)}
                note={`Page ${target.page + 1}`}
                actions={
                  <Button
                    tone="quiet"
                    size="small"
                    disabled={busy}
                    onClick={() => copier.removeTarget(index)}
                  >
                    Remove
                  </Button>
                }
              />
            ))}
          </List>
        )}
        <Toolbar>
          <Button
            busy={isBusy('preview')}
            disabled={isDisabled || copier.targets.length === 0}
            onClick={() => runExclusive('preview', copier.loadPreviews)}
          >
            Review handoff
          </Button>
          <Button
            tone="quiet"
            disabled={busy}
            onClick={() =>
              prefillChat(
                `Help me prepare design #${id}, revision ${revision}, for its destinations. Inspect the saved design and available destinations first. Discuss any layout adaptation before copying it.`,
              )
            }
          >
            Plan with Quorvin
          </Button>
        </Toolbar>
        {copier.previews && (
          <>
            <CopyPreviewList previews={copier.previews} availableTargets={availableTargets.data} />
            <Button
              tone="primary"
              busy={isBusy('create')}
              disabled={isDisabled}
              onClick={() => runExclusive('create', createCopiesAndReloadList)}
            >
              Create these destination copies
            </Button>
          </>
        )}
        <ActionError>{error}</ActionError>
        {copier.result && (
          <Notice tone={copier.result.isComplete ? 'success' : 'warning'}>
            {copier.result.message}
            {!copier.result.isComplete &&
              ' Some work remains unverified or incomplete. Check each destination before preparing another request.'}
          </Notice>
        )}
      </CreativeTaskStep>
      <PreviousCopies copies={previousCopies} busy={busy} runExclusive={runExclusive} />
    </>
  )
}

interface CopyPreviewListProps {
  previews: CopyPreviews
  availableTargets: AvailableTargets | undefined
}

function CopyPreviewList({ previews, availableTargets }: CopyPreviewListProps) {
  return (
    <>
      <h4>Review before copying</h4>
      {previews.map(({ copy: copiedText, ...target }, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- The same destination can be added twice.
        <div key={index}>
          <strong>{getTargetLabel(target, availableTargets)}</strong>
          <p>{target.description}</p>
          <Section
            title={`Text being used · page ${target.page + 1}`}
            className="qv-section-quiet"
            hidesTitleFromAssistant
          >
            <p className="qv-handoff-copy">{copiedText || 'No visible text'}</p>
          </Section>
        </div>
      ))}
    </>
  )
}

/** Returns the name of a target with its tool, for example "Newsletter · Spring sale". */
function getTargetLabel(
  { destination, target_id }: { destination: string; target_id: string },
  availableTargets: AvailableTargets | undefined,
): string {
  const target = availableTargets?.[destination]?.find(({ id }) => id === target_id)
  return `${getDestinationLabel(destination)} · ${target?.name ?? target_id}`
}

const GUIDANCE =
  'Connections copies one exact saved revision into explicitly selected destinations. Optional design changes and multiple destinations use creative_handoff. Each destination reports its own result; partial is not complete. Project sharing copies visible artwork, not private source conversations or notes.'
