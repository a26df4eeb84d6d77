import { Conversation } from '../../chat/index.ts'
import { OpeningNote } from '../layout/OpeningNote.tsx'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { ConversationNotes } from './ConversationNotes.tsx'
import { FolderPage } from './FolderPage.tsx'
import { ProjectPage } from './ProjectPage.tsx'
import './place.css'

const PAGES = { chat: undefined, folder: <FolderPage />, project: <ProjectPage /> }

/** The conversation, or the page of a folder or project in its place. */
export function ConversationPlace() {
  const { view, isOpeningView } = useStore(useApp().chat, (state) => ({
    view: state.view,
    isOpeningView: state.isOpeningView,
  }))
  return (
    <>
      {isOpeningView && <OpeningNote />}
      <Conversation above={<ConversationNotes />} page={PAGES[view]} />
    </>
  )
}
