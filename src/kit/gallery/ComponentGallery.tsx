import { useState, type ReactNode } from 'react'
import { sessionStore } from '../../lib/storage.ts'
import { ENTRIES } from './entries.ts'

const THEMES = { classic: 'Classic', light_clean: 'Light', gpt_mono: 'Dark' }
const SHAPES = { square: 'Square', rounded: 'Rounded', pill: 'Pill' }
const SCREENS = { desktop: 'Desktop', phone: 'Phone' }

export function ComponentGallery() {
  const [theme, setTheme] = useStoredGallerySetting<keyof typeof THEMES>('theme', 'classic')
  const [shape, setShape] = useStoredGallerySetting<keyof typeof SHAPES>('shape', 'rounded')
  const [screen, setScreen] = useStoredGallerySetting<keyof typeof SCREENS>('screen', 'desktop')
  const [entry, setEntry] = useState(location.hash.slice(1))

  return (
    <div className="qv-gallery">
      <aside className="qv-gallery-side">
        <h1>Gallery</h1>
        <GallerySettingChoice name="Theme" options={THEMES} value={theme} onChange={setTheme} />
        <GallerySettingChoice name="Corners" options={SHAPES} value={shape} onChange={setShape} />
        <GallerySettingChoice name="Screen" options={SCREENS} value={screen} onChange={setScreen} />
        <nav aria-label="Pieces">
          {ENTRIES.map(({ id, title }) => (
            <a key={id} href={`#${id}`} onClick={() => setEntry(id)}>
              {title}
            </a>
          ))}
        </nav>
      </aside>
      <main>
        <iframe
          title="Pieces of the kit"
          data-qv-screen={screen}
          src={`/?theme=${theme}&shape=${shape}#${entry}`}
        />
      </main>
    </div>
  )
}

/**
 * Like `useState`, for a setting of the gallery. Stores it in the browser, because editing a
 * gallery file reloads the page.
 */
function useStoredGallerySetting<Option extends string>(name: string, defaultOption: Option) {
  const [value, setValue] = useState(
    () => (sessionStore.read(`gallery-${name}`) ?? defaultOption) as Option,
  )
  const changeAndStoreSetting = (newOption: Option) => {
    sessionStore.write(`gallery-${name}`, newOption)
    setValue(newOption)
  }
  return [value, changeAndStoreSetting] as const
}

interface ChoiceProps<Option extends string> {
  name: string
  options: Record<Option, string>
  value: Option
  onChange: (value: Option) => void
}

function GallerySettingChoice<Option extends string>(props: ChoiceProps<Option>): ReactNode {
  const { name, options, value, onChange } = props
  return (
    <fieldset className="qv-gallery-choice">
      <legend>{name}</legend>
      {(Object.keys(options) as Option[]).map((option) => (
        <label key={option}>
          <input
            type="radio"
            name={name}
            checked={option === value}
            onChange={() => onChange(option)}
          />
          {options[option]}
        </label>
      ))}
    </fieldset>
  )
}
