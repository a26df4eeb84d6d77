import { useState } from 'react'
import { Button, Card, Cards } from '../../../kit/ui/index.ts'
import { toHexRgb } from '../../../lib/colors.ts'
import {
  getBackgroundType,
  CHAT_BACKGROUND_TYPES,
  getPatchForBackgroundType,
  type BackgroundType,
} from './background.ts'
import { OPTIONS_BY_TYPE } from './backgroundOptions.tsx'
import { BackgroundImageSettings } from './BackgroundImageSettings.tsx'
import type { ChatBackgroundPickerProps } from './chatBackgroundProps.ts'
import { ChatBackgroundPreview } from './ChatBackgroundPreview.tsx'

/** Lets the user choose the background of conversations. */
export function ChatBackgroundPicker(props: ChatBackgroundPickerProps) {
  const { overrides, catalog, theme, formActions, photo } = props
  const baseColor = toHexRgb(theme.getColor('bg_base'), theme.preset.bg)
  const currentType = getBackgroundType(overrides, catalog)
  const [shownType, setShownType] = useShownBackgroundType(currentType)
  const hasImage = theme.background.startsWith('url(')

  const selectBackgroundType = (newType: BackgroundType) => {
    setShownType(newType)
    if (newType === currentType) return
    const patch = getPatchForBackgroundType(newType, {
      overrides,
      catalog,
      themeId: theme.id,
      baseColor,
    })
    // Without a patch, the background only changes when the user chooses an image.
    if (patch) formActions.changeTheme(patch)
  }
  const TypeOptions = OPTIONS_BY_TYPE[shownType]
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
              selected={id === shownType}
              onOpen={() => selectBackgroundType(id)}
            />
          ))}
        </Cards>
        <TypeOptions {...props} baseColor={baseColor} />
        {hasImage && <BackgroundImageSettings {...props} />}
        <ChatBackgroundPreview {...props} baseColor={baseColor} />
        {currentType !== 'theme' && (
          <div>
            <Button tone="quiet" busy={photo.isRemoving} onClick={photo.removeBackground}>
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

/**
 * Returns the type whose options are displayed, and a function that changes it. It is the type of
 * the current background, unless the user is looking at the options of another one.
 */
function useShownBackgroundType(currentType: BackgroundType) {
  const [selection, setSelection] = useState({ currentType, shownType: currentType })
  // When the background gets another type, show its options.
  if (selection.currentType !== currentType) setSelection({ currentType, shownType: currentType })
  const setShownType = (shownType: BackgroundType) => setSelection({ currentType, shownType })
  return [selection.shownType, setShownType] as const
}
