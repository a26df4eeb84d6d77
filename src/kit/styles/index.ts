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
// Runs after the first render, because the browser searches all its fonts for an emoji. Without a
// connection, the device's own symbols are used.
setTimeout(() => void bringMissingEmoji().catch(() => {}), 1000)
