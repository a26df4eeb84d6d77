import { SelectField } from '../../../kit/ui/index.ts'
import { ARTWORK_THEMES } from '../themes.ts'

export interface ThemeProps {
  theme: string
  onThemeChange: (theme: string) => void
}

const GROUPS = ['Industries', 'Seasons', 'Holidays'] as const

/** What the pictures and words of the layouts tell of. */
export const ThemeSelect = ({ theme, onThemeChange }: ThemeProps) => (
  <SelectField
    label="Artwork theme"
    value={theme}
    onChange={onThemeChange}
    options={[
      { value: '', label: 'Featured looks' },
      ...GROUPS.map((group) => ({
        label: group,
        options: ARTWORK_THEMES.filter((known) => known.group === group).map(({ key, label }) => ({
          value: key,
          label,
        })),
      })),
    ]}
  />
)
