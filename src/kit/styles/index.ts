import './index.css'
import { completeBrowser } from '../../lib/olderBrowsers.ts'
import { followHeight } from '../page/lowPage.ts'
import { followGutter, followPhoneLayout } from '../page/viewport.ts'
import { followColourScheme } from './colourScheme.ts'
import { copyWithoutTheme } from './copyWithoutTheme.ts'
import { bringMissingEmoji } from './emoji.ts'
import { bringFonts } from './fonts.ts'

completeBrowser()
bringFonts()
followColourScheme()
followPhoneLayout()
followGutter()
followHeight()
copyWithoutTheme()
// The first drawing comes before: the browser looks through all its fonts for one. Without a
// connection the device's own signs stay.
setTimeout(() => void bringMissingEmoji().catch(() => {}), 1000)
