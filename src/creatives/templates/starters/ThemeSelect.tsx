import { SelectField } from '../../../kit/ui/index.ts'
import { ARTWORK_THEMES } from '../themes.ts'

export interface ThemeProps {
  theme: string
  onThemeChange: (theme: string) => void
}

const GROUPS = ['Industries', 'Seasons', 'Holidays'] as const

/**
 * A select field for the theme, such as an industry, that determines the pictures and texts of the
 * listed layouts.
 */
export const ThemeSelect = ({ theme, onThemeChange }: ThemeProps) => (
  <SelectField
    label="Artwork theme"
    value={theme}
    onChange={onThemeChange}
    options={[
      { value: '', label: 'Featured looks' },
      ...GROUPS.map((group) => ({
        label: group,
        options: ARTWORK_THEMES.filter((theme) => theme.group === group).map(({ key, label }) => ({
          value: key,
          label,
        })),
      })),
    ]}
  />
)
