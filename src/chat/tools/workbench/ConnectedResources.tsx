import type { PanelHost } from '../../../kit/panels/index.ts'
import { Button, Section } from '../../../kit/ui/index.ts'
import { useChatHost } from '../../useChatState.tsx'
import type { WorkbenchRecord } from './record.ts'

/** Plans, goals and files that are connected to the work in this conversation. */
export function ConnectedResources({ links }: Pick<WorkbenchRecord, 'links'>) {
  const host = useChatHost()
  if (links.length === 0) return null
  return (
    <Section title="Connected resources" className="qv-section-quiet" hidesTitleFromAssistant>
      <ul className="qv-workbench-links">
        {links.map(({ id, title, kind, source_id: source }) => {
          const open = getOpenHandler(host, kind, source)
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

/** Returns the click handler that opens a plan, a goal or a file. Null for anything else. */
function getOpenHandler(host: PanelHost, kind: string, source: string): (() => void) | null {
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
