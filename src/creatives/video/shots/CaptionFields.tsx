/*
 * Form fields for a shot's text, caption style and voice that work on either of two edits in the
 * video state. The `editor` prop names the edit: `useCaptionSetting` reads one setting from it,
 * and `changeCaptionSettings` sends a change back to the same edit, after which the field shows
 * the new value. Apart from the font search text, the fields keep no state of their own.
 */
import { useState } from 'react'
import {
  ColorField,
  FieldGrid,
  SearchField,
  SelectField,
  TextAreaField,
  TextField,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import { createSearchMatcher } from '../../../lib/text.ts'
import { getFontDisplayName, getVoiceDisplayName } from '../looks.ts'
import { getNarrationVoices } from '../options.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { changeEditedShot, changeTimelineEdit } from './changeEdits.ts'
import { PLACEHOLDER_SHOT_EDIT } from './initialEdits.ts'

/**
 * The text, caption style and voice of a shot. The shot editor and the timeline editor both have
 * these settings.
 */
interface CaptionSettings {
  caption: string
  voiceover: string
  font_style: string
  text_color: string
  voice_persona: string
}

interface CaptionSettingProps {
  /** The editor that contains the field. */
  editor: 'shotEdit' | 'timelineEdit'
  disabled: boolean
  /** Whether an approved recording provides the narration. */
  isAudioDriven?: boolean
}

/**
 * Falls back to `PLACEHOLDER_SHOT_EDIT` while the chosen edit isn't open, so that a field which is
 * still mounted gets a value instead of failing on a null edit.
 */
const useCaptionSetting = <Name extends keyof CaptionSettings>(
  editor: CaptionSettingProps['editor'],
  name: Name,
): CaptionSettings[Name] =>
  useVideo((state) => (state[editor]?.current ?? PLACEHOLDER_SHOT_EDIT)[name])

/**
 * Callers pass just the setting that changed. `editor` has to be the value used for reading, or a
 * field would show one edit and change the other.
 */
const changeCaptionSettings = (
  studio: VideoStudioCore,
  editor: CaptionSettingProps['editor'],
  changes: Partial<CaptionSettings>,
) =>
  editor === 'shotEdit' ? changeEditedShot(studio, changes) : changeTimelineEdit(studio, changes)

/**
 * Both limits are only handed to the fields. Nothing here shortens a longer text that the edit
 * already holds.
 */
const MAX_CAPTION_LENGTH = 180
const MAX_LINE_LENGTH = 240

interface CaptionFieldProps extends CaptionSettingProps {
  label: string
}

export function CaptionField({ editor, disabled, label }: CaptionFieldProps) {
  const studio = useVideoStudio()
  return (
    <TextField
      label={label}
      value={useCaptionSetting(editor, 'caption')}
      maxLength={MAX_CAPTION_LENGTH}
      disabled={disabled}
      onChange={(caption) => changeCaptionSettings(studio, editor, { caption })}
    />
  )
}

/**
 * An approved recording fixes the spoken words, so `isAudioDriven` locks this field even if the
 * editor is otherwise enabled. The caption isn't spoken and stays editable.
 */
export function SpokenLineField({
  editor,
  disabled,
  isAudioDriven = false,
  label,
}: CaptionFieldProps) {
  const studio = useVideoStudio()
  return (
    <TextAreaField
      label={label}
      rows={2}
      value={useCaptionSetting(editor, 'voiceover')}
      maxLength={MAX_LINE_LENGTH}
      disabled={disabled || isAudioDriven}
      onChange={(voiceover) => changeCaptionSettings(studio, editor, { voiceover })}
    />
  )
}

/** Fields for the style of a shot's caption and for its narration voice. */
export function NarrationAndCaptionStyleFields({
  editor,
  disabled,
  isAudioDriven = false,
}: CaptionSettingProps) {
  const studio = useVideoStudio()
  const voices = useVideo(({ options }) => getNarrationVoices(options))
  // The current voice is added to the options below so that the select can show it even if
  // `voices` lacks it. The set removes the duplicate: voices a and b with the current voice c give
  // three options, but with a they give two.
  const voice = useCaptionSetting(editor, 'voice_persona')
  return (
    <>
      <FieldGrid columns={2}>
        <SelectField
          label="Narration voice"
          value={voice}
          options={[...new Set([...voices, voice])].map((value) => ({
            value,
            label: getVoiceDisplayName(value),
          }))}
          disabled={disabled || isAudioDriven}
          onChange={(voice_persona) => changeCaptionSettings(studio, editor, { voice_persona })}
        />
        <ColorField
          label="Caption color"
          value={useCaptionSetting(editor, 'text_color')}
          disabled={disabled}
          onChange={(text_color) => changeCaptionSettings(studio, editor, { text_color })}
        />
      </FieldGrid>
      <CaptionFontField editor={editor} disabled={disabled} />
    </>
  )
}

/**
 * These fonts are offered first, even if the options contain no `caption_fonts`.
 */
const FONTS = ['regular', 'bold', 'serif', 'mono']

function CaptionFontField({ editor, disabled }: CaptionSettingProps) {
  const studio = useVideoStudio()
  // The search text belongs to the field and not to the edit, so typing in it doesn't change the
  // shot.
  const [search, setSearch] = useState('')
  const font = useCaptionSetting(editor, 'font_style')
  const otherFonts = useVideo(({ options }) => options?.caption_fonts) ?? []
  const matchesSearch = createSearchMatcher(search)
  // A set keeps the first occurrence of each value. If `otherFonts` is serif and lobster and the
  // current font is lobster, the result is regular, bold, serif, mono, lobster.
  const allFonts = [...new Set([...FONTS, ...otherFonts, font])]
  // The matcher receives both the stored value and the display name of a font.
  const foundFonts = allFonts.filter((each) => matchesSearch(each, getFontDisplayName(each)))
  // Announces the matches, not the visible options. If bold is selected and the search finds only
  // mono, the count is 1 although the select lists both.
  useAnnounceResultCount(foundFonts.length, search)
  // The selected font always stays in the list.
  const visibleFonts = allFonts.filter((each) => each === font || foundFonts.includes(each))
  return (
    <div className="qv-font-field">
      {otherFonts.length > 0 && (
        <SearchField
          label="Search caption fonts"
          placeholder="Find a Google font…"
          debounceMs={0}
          assistantFieldName="caption_font_search"
          value={search}
          disabled={disabled}
          onChange={setSearch}
        />
      )}
      <SelectField
        label="Caption font"
        value={font}
        options={visibleFonts.map((value) => ({ value, label: getFontDisplayName(value) }))}
        disabled={disabled}
        onChange={(font_style) => changeCaptionSettings(studio, editor, { font_style })}
      />
    </div>
  )
}
