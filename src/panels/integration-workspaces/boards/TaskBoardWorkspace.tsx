import { useState } from 'react'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { getBoardsConfig, type BoardProvider } from './boards.ts'

/** Workspace of Asana, Trello or Monday. */
export default function TaskBoardWorkspace(props: WorkspaceProps & { provider: BoardProvider }) {
  const { provider, ...rest } = props
  const [config] = useState(() => getBoardsConfig(provider))
  return <RecordsWorkspace {...rest} config={config} />
}
