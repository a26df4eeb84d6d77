import './index.css'
import { followPhoneLayout } from '../ui/viewport.ts'
import { followColourScheme } from './colourScheme.ts'
import { bringMissingEmoji } from './emoji.ts'

followColourScheme()
followPhoneLayout()
setTimeout(() => void bringMissingEmoji())
