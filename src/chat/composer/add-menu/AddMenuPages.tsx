import { useEffect, useRef, useState } from 'react'
import { MenuPages } from '../../../kit/motion/index.ts'
import { MenuBox } from '../../../kit/ui/index.ts'
import { CameraPage } from './CameraPage.tsx'
import type { RecentFile } from './recentFiles.ts'
import { RecentFiles } from './RecentFiles.tsx'
import { RootPage } from './RootPage.tsx'
import { SourcesPage } from './SourcesPage.tsx'

/** What the entries do besides their own: each closes the menu first, unless it leads to a page. */
export interface AddMenuActions {
  onClose: () => void
  onPickFile: () => void
  onShowFiles: () => void
  onShowPrompts: () => void
  recent: { known: readonly RecentFile[]; keep: (files: readonly RecentFile[]) => void }
}

export interface AddMenuPageProps extends AddMenuActions {
  /** Closes the menu, then acts. */
  choose: (act: () => void) => () => void
  onShow: (page: AddMenuPage) => void
}

const PAGES = { root: RootPage, sources: SourcesPage, recent: RecentFiles, camera: CameraPage }
const DEPTHS = { root: 0, sources: 1, recent: 1, camera: 2 }
export type AddMenuPage = keyof typeof PAGES

export default function AddMenuPages(actions: AddMenuActions) {
  const [page, setPage] = useState<AddMenuPage>('root')
  const box = useRef<HTMLDivElement>(null)
  const Page = PAGES[page]

  // The entry that was pressed is gone, and the focus with it.
  useEffect(() => box.current?.querySelector<HTMLElement>('[role="menuitem"]')?.focus(), [page])

  const choose = (act: () => void) => () => {
    actions.onClose()
    act()
  }
  return (
    <MenuBox label="Add or do something" onClose={actions.onClose}>
      <MenuPages page={page} depth={DEPTHS[page]} active>
        <div ref={box}>
          <Page {...actions} choose={choose} onShow={setPage} />
        </div>
      </MenuPages>
    </MenuBox>
  )
}
