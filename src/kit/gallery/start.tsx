// First: it says in which order the style layers lie.
import '../styles/index.ts'
import { createRoot } from 'react-dom/client'
import { lookOf, themeCss, type Theme } from '../../../service/features/settings/themeCss.ts'
import { withstandTranslation } from '../../lib/withstandTranslation.ts'
import { installDetailsMotion } from '../motion/index.ts'
import { IconStyle } from '../icons/index.ts'
import { dropInputMethodKeys } from '../ui/fields/dropInputMethodKeys.ts'
import { keepDateParts } from '../ui/fields/keepDateParts.ts'
import { dropStrayClicks } from '../ui/layers/dropStrayClicks.ts'
import { dropUnseenPresses } from '../ui/layers/dropUnseenPresses.ts'
import { focusPressed } from '../ui/layers/focusPressed.ts'
import { ignoreOtherWindows } from '../ui/layers/ignoreOtherWindows.ts'
import { keepFocus } from '../ui/layers/keepFocus.ts'
import { steadyPresses } from '../ui/layers/steadyPresses.ts'
import { dropStrayBlanks } from '../ui/layers/typing.ts'
import './gallery.css'
import { Gallery } from './Gallery.tsx'
import { Pieces } from './Pieces.tsx'
import './modules.ts'

/** The pieces stand in a frame with a page of its own, so that its width counts as the screen's. */
const query = new URLSearchParams(location.search)
const theme = { preset: query.get('theme') ?? 'classic', shape: query.get('shape') ?? 'rounded' }

const sheet = document.createElement('style')
sheet.textContent = themeCss(lookOf(theme as Theme))
document.head.append(sheet)

withstandTranslation()
installDetailsMotion()
dropStrayClicks()
dropUnseenPresses()
dropStrayBlanks()
steadyPresses()
ignoreOtherWindows()
focusPressed()
keepFocus()
dropInputMethodKeys()
keepDateParts()
createRoot(document.getElementById('root')!).render(
  <IconStyle>{query.has('theme') ? <Pieces only={query.get('piece')} /> : <Gallery />}</IconStyle>,
)
