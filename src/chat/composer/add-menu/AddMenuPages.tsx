import { useEffect, useRef, useState } from 'react'
import { MenuPages } from '../../../kit/motion/index.ts'
import { MenuWithKeyboardNavigation } from '../../../kit/ui/index.ts'
import { CameraMenuPage } from './CameraMenuPage.tsx'
import type { RecentFile } from './recentFiles.ts'
import { RecentFilesMenuPage } from './RecentFilesMenuPage.tsx'
import { AddMenuRootPage } from './AddMenuRootPage.tsx'
import { FileSourcesMenuPage } from './FileSourcesMenuPage.tsx'

/** Callbacks and cached data that `ComposerAddMenu` passes to all pages of the menu. */
export interface AddMenuActions {
  onClose: () => void
  onPickFile: () => void
  onShowFiles: () => void
  onShowPrompts: () => void
  recentFilesCache: {
    recentFiles: readonly RecentFile[]
    setRecentFiles: (files: readonly RecentFile[]) => void
  }
}

export interface AddMenuPageProps extends AddMenuActions {
  /** Returns a click handler that closes the menu and then calls `action`. */
  createCloseMenuAndRunHandler: (action: () => void) => () => void
  onShow: (page: AddMenuPage) => void
}

const PAGES = {
  root: AddMenuRootPage,
  sources: FileSourcesMenuPage,
  recent: RecentFilesMenuPage,
  camera: CameraMenuPage,
}
const DEPTHS = { root: 0, sources: 1, recent: 1, camera: 2 }
export type AddMenuPage = keyof typeof PAGES

export default function AddMenuPages(actions: AddMenuActions) {
  const [page, setPage] = useState<AddMenuPage>('root')
  const box = useRef<HTMLDivElement>(null)
  const Page = PAGES[page]

  // Changing the page removes the clicked item, which had focus. Focus the first item of the new
  // page.
  useEffect(() => box.current?.querySelector<HTMLElement>('[role="menuitem"]')?.focus(), [page])

  const createCloseMenuAndRunHandler = (action: () => void) => () => {
    actions.onClose()
    action()
  }
  return (
    <MenuWithKeyboardNavigation label="Add or do something" onClose={actions.onClose}>
      <MenuPages page={page} depth={DEPTHS[page]} active>
        <div ref={box}>
          <Page
            {...actions}
            createCloseMenuAndRunHandler={createCloseMenuAndRunHandler}
            onShow={setPage}
          />
        </div>
      </MenuPages>
    </MenuWithKeyboardNavigation>
  )
}
