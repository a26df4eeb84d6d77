import { useState } from 'react'
import { RecordsWorkspace } from '../workspace/RecordsWorkspace.tsx'
import type { WorkspaceProps } from '../workspace/WorkspaceFrame.tsx'
import { describeBoards, type BoardProvider } from './boards.ts'

/** Workspace of Asana, Trello or Monday. */
export default function TaskBoardWorkspace(props: WorkspaceProps & { provider: BoardProvider }) {
  const { provider, ...rest } = props
  const [description] = useState(() => describeBoards(provider))
  return <RecordsWorkspace {...rest} description={description} />
}
