import { useState } from 'react'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { getBoardsConfig, type BoardProvider } from './boards.ts'

/** Panel with the saved tasks of a connected Asana, Trello or Monday account. */
export default function TaskBoardWorkspace(props: WorkspaceProps & { provider: BoardProvider }) {
  const { provider, ...rest } = props
  const [config] = useState(() => getBoardsConfig(provider))
  return <RecordsWorkspace {...rest} config={config} />
}
