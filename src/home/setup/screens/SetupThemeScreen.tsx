/*
 * Lets the account owner choose a theme, an interface shape and the header and footer backgrounds,
 * next to a sample conversation. Each control writes its part of the setup choices, and the
 * preview is rendered from the same choices, so it follows each change at once. Its colors come
 * from the theme defaults; if they lack the selected theme, a simple message in the preset's basic
 * colors takes its place. Users who don't own the account see only an explanation.
 */
import { ArrowUp, Check } from 'lucide-react'
import {
  Card,
  Cards,
  CheckboxField,
  HintText,
  SegmentedControlField,
} from '../../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import {
  chromeBarsFromFlags,
  findPersona,
  PERSONAS,
  THEME_PRESETS,
  getThemeCssVariables,
} from '../../../settings/index.ts'
import type { SetupScreenProps } from '../setup.ts'
import { AccountChoiceSetCard } from './AccountChoiceSetCard.tsx'
import { ScreenHead } from './ScreenHead.tsx'

/**
 * An undefined `isOwner` still shows the controls; only false replaces them with the card.
 */
export function SetupThemeScreen(setup: SetupScreenProps) {
  const { choices, choose, isOwner, editableToolMenu } = setup
  // `bars` holds both the header and the footer flag. Each checkbox must therefore copy the object
  // and replace its own flag, or the other one would be lost.
  const { theme, shape, bars } = choices
  return (
    <>
      <ScreenHead title="Select Your Look">
        Choose a starting theme, then adjust the shape and layout. You can make it completely your
        own later.
      </ScreenHead>
      {isOwner === false ? (
        <AccountChoiceSetCard label="visual style" editableToolMenu={editableToolMenu} />
      ) : (
        <div className="qv-setup-look">
          <section>
            <h4>Themes · {THEME_PRESETS.length}</h4>
            <Cards
              className="qv-setup-themes"
              size="small"
              aria-label="Theme choices"
              // Lets keyboard users scroll the list.
              tabIndex={0}
            >
              {THEME_PRESETS.map(({ id, name, bg, surface, accent }) => (
                <Card
                  key={id}
                  title={name}
                  pressed={id === theme}
                  onOpen={() => choose({ theme: id })}
                  startContent={
                    <span className="qv-setup-swatches">
                      {[bg, surface, accent].map((color, index) => (
                        // eslint-disable-next-line react/no-array-index-key
                        <i key={index} style={{ background: color }} />
                      ))}
                    </span>
                  }
                  {...(id === theme && { endContent: <Check size={16} aria-hidden /> })}
                />
              ))}
            </Cards>
            <HintText>Scroll to explore all themes ↓</HintText>
          </section>
          <section>
            <h4>Live preview</h4>
            <SetupThemePreview {...setup} />
            <SegmentedControlField
              label="Interface shape"
              options={[
                { value: 'square', label: 'Square' },
                { value: 'rounded', label: 'Rounded' },
                { value: 'pill', label: 'Pill' },
              ]}
              value={shape}
              onChange={(next) => choose({ shape: next })}
            />
            <div className="qv-setup-bars">
              <CheckboxField
                label="Header background"
                value={bars.header}
                onChange={(header) => choose({ bars: { ...bars, header } })}
              />
              <CheckboxField
                label="Footer background"
                value={bars.footer}
                onChange={(footer) => choose({ bars: { ...bars, footer } })}
              />
            </div>
          </section>
          <HintText>
            Later, choose background images, upload your own, and customize colors, transparency and
            more in <strong>Account Settings → Appearance</strong>.
          </HintText>
        </div>
      )}
    </>
  )
}

/** Sample conversation that shows the selected colors, shape and bars. */
function SetupThemePreview({ choices, themeDefaults }: SetupScreenProps) {
  // The persona affects only the name and picture in the sample header, while the other three
  // values determine the style.
  const { theme, shape, bars, persona } = choices
  // Covers both missing defaults and defaults without a palette for this theme. After this check,
  // `themeDefaults` is known to be set, which the call to `getThemeCssVariables` below relies on.
  if (!themeDefaults?.preset_palette_defaults[theme]) {
    // This needs only the preset list, so it works without the theme defaults. A theme ID that
    // isn't in the list gets the colors of the first preset.
    const { bg, text } = THEME_PRESETS.find(({ id }) => id === theme) ?? THEME_PRESETS[0]
    return (
      <div className="qv-setup-preview" style={{ background: bg, color: text }}>
        <p>Theme preview colors are unavailable. Your selection can still be saved.</p>
      </div>
    )
  }
  // A custom persona has no preset entry, so the sample conversation then borrows the name and
  // picture of the first one.
  const { name, avatar } = findPersona(persona) ?? PERSONAS[0]!
  // Translates the choices into the field names used by the theme settings. The two flags for the
  // bars are combined into a single value. The result is computed on each render and isn't stored,
  // so it can't get out of step with the controls.
  const style = getThemeCssVariables(
    {
      theme_preset: theme,
      // Apply the shape to all elements, and not only to some, as in older themes.
      theme_overrides: { _shape_scope: 'full' },
      interface_shape: shape,
      chrome_bars: chromeBarsFromFlags(bars.header, bars.footer),
    },
    themeDefaults,
  )
  // CSS variables are inherited by child elements only. Setting them on this element lets the
  // sample use the new look while the rest of the page keeps its own.
  return (
    <div className="qv-setup-preview" style={style}>
      <header>
        <img src={resolveAssetUrl(avatar)} alt="" />
        <strong>{name}</strong>
        <span aria-hidden="true">•••</span>
      </header>
      <div>
        <p data-from="user">Help me plan my day.</p>
        <p>Let’s start with what matters most.</p>
      </div>
      <footer>
        <span>Message Quorvin…</span>
        <i>
          <ArrowUp size={14} aria-hidden />
        </i>
      </footer>
    </div>
  )
}
