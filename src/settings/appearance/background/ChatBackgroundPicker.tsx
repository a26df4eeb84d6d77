import { useState } from 'react'
import { Button, Card, Cards } from '../../../kit/ui/index.ts'
import { toHexRgb } from '../../../lib/colors.ts'
import {
  getBackgroundType,
  CHAT_BACKGROUND_TYPES,
  getPatchForBackgroundType,
  type BackgroundType,
} from './background.ts'
import { CHOICES_BY_TYPE } from './backgroundChoices.tsx'
import { BackgroundImageSettings } from './BackgroundImageSettings.tsx'
import type { ChatBackgroundPickerProps } from './chatBackgroundProps.ts'
import { ChatBackgroundPreview } from './ChatBackgroundPreview.tsx'

/** Lets the user choose the background of conversations. */
export function ChatBackgroundPicker(props: ChatBackgroundPickerProps) {
  const { overrides, catalog, theme, edits, photo } = props
  const baseColor = toHexRgb(theme.getColor('bg_base'), theme.preset.bg)
  const storedType = getBackgroundType(overrides, catalog)
  // `stored` is the type of the current background, and `shown` is the type whose options are
  // displayed. They differ until the user has chosen one of these options.
  const [type, setType] = useState({ stored: storedType, shown: storedType })
  if (type.stored !== storedType) setType({ stored: storedType, shown: storedType })

  const selectBackgroundType = (newType: BackgroundType) => {
    setType({ stored: storedType, shown: newType })
    if (newType === storedType) return
    const choice = { overrides, catalog, themeId: theme.id, baseColor }
    const patch = getPatchForBackgroundType(newType, choice)
    if (patch) edits.changeTheme(patch)
  }
  const Choices = CHOICES_BY_TYPE[type.shown]
  return (
    <section aria-label="Chat background choices" className="qv-background-picker">
      <p>
        Choose what sits behind your conversation. Your theme colors and message text stay
        independent.
      </p>
      <fieldset disabled={photo.busy}>
        <Cards className="qv-background-types" aria-label="Background type">
          {CHAT_BACKGROUND_TYPES.map(({ id, label, description }) => (
            <Card
              key={id}
              title={label}
              note={description}
              selected={id === type.shown}
              onOpen={() => selectBackgroundType(id)}
            />
          ))}
        </Cards>
        <Choices {...props} baseColor={baseColor} />
        {theme.background.startsWith('url(') && <BackgroundImageSettings {...props} />}
        <ChatBackgroundPreview {...props} baseColor={baseColor} />
        {storedType !== 'theme' && (
          <div>
            <Button tone="quiet" busy={photo.isRemoving} onClick={photo.remove}>
              Remove background & use theme default
            </Button>
          </div>
        )}
      </fieldset>
      <p>
        <small>Use Save Changes at the bottom of Account Settings to keep your selections.</small>
      </p>
    </section>
  )
}
