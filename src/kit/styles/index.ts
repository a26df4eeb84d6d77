import './index.css'
import { followKeyboard, followPhoneLayout } from '../ui/viewport.ts'
import { followColourScheme } from './colourScheme.ts'
import { bringMissingEmoji } from './emoji.ts'

followColourScheme()
followPhoneLayout()
followKeyboard()
setTimeout(() => void bringMissingEmoji())
