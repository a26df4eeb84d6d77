import { SelectField } from '../../../kit/ui/index.ts'
import { ARTWORK_THEMES } from '../themes.ts'

export interface ThemeProps {
  theme: string
  onTheme: (theme: string) => void
}

const GROUPS = ['Industries', 'Seasons', 'Holidays'] as const

/** What the pictures and words of the layouts tell of. */
export const ThemeSelect = ({ theme, onTheme }: ThemeProps) => (
  <SelectField
    label="Artwork theme"
    value={theme}
    onChange={onTheme}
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
