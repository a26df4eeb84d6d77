import { files } from '../../files/panel.ts'
import { filePreview } from '../../files/preview/panel.ts'
import type { RegisteredPanel } from '../../kit/panels/index.ts'
import { dailyTasks } from '../../panels/daily-tasks/panel.ts'
import { documentReviewLibrary } from '../../review/index.ts'

/** Every panel of the app, one line each. Of two that are open, the later one lies on top. */
export const PANELS: readonly RegisteredPanel[] = [
  dailyTasks,
  files,
  filePreview,
  documentReviewLibrary,
]
