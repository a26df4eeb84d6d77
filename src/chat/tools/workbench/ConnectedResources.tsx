import { Button, Section } from '../../../kit/ui/index.ts'
import { useChatHost } from '../../useChatState.tsx'
import type { WorkbenchRecord } from './record.ts'

/** Plans, goals and files that are connected to the work in this conversation. */
export function ConnectedResources({ links }: Pick<WorkbenchRecord, 'links'>) {
  const createOpener = useResourceOpener()
  if (links.length === 0) return null
  return (
    <Section title="Connected resources" className="qv-section-quiet" hidesTitleFromAssistant>
      <ul className="qv-workbench-links">
        {links.map(({ id, title, kind, source_id: source }) => {
          const open = createOpener(kind, source)
          return (
            <li key={id || title}>
              <span>{title}</span>
              {open && (
                <Button tone="quiet" size="small" aria-label={`Open ${title}`} onClick={open}>
                  Open
                </Button>
              )}
            </li>
          )
        })}
      </ul>
    </Section>
  )
}

/**
 * Returns a function that creates the click handler to open a plan, a goal or a file. It returns
 * null for anything else.
 */
function useResourceOpener() {
  const host = useChatHost()
  return (kind: string, source: string): (() => void) | null => {
    const id = Number(source)
    if (kind === 'plan') return () => host.open('plans', { focusPlanId: id })
    if (kind === 'goal') return () => host.open('goals', { focusGoalId: id })
    if (kind === 'file')
      return () =>
        void host.openFile(id).then((isThere) => {
          if (!isThere) host.open('files')
        })
    return null
  }
}
