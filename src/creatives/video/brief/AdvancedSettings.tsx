import { useLoad } from '../../../kit/data/index.ts'
import {
  Failures,
  Section,
  SelectField,
  TextAreaField,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { id, list, record, text } from '../../../lib/read.ts'
import { destinations } from '../../destinations.ts'
import { useProject, useVideoStudio } from '../useVideo.ts'
import { useReadOnly } from './fields.tsx'
import { ProductionSettings } from './ProductionSettings.tsx'

/** What most videos do without. */
export const AdvancedSettings = ({ title }: { title: string }) => (
  <Section title={title} mountOnOpen>
    <ProductionSettings />
    <Belonging />
    <NotesField />
  </Section>
)

const readPlace = record({ id, name: text, title: text, label: text })
const readDestinations = destinations(
  record({ document: list(readPlace), project: list(readPlace) }),
)

const FIELDS = [
  {
    name: 'company_id',
    from: 'document',
    label: 'Company / client',
    'aria-label': 'Video company',
  },
  { name: 'project_id', from: 'project', label: 'Project', 'aria-label': 'Video project' },
] as const

/** Whom the video is made for. */
function Belonging() {
  const studio = useVideoStudio()
  const readOnly = useReadOnly()
  const chosen = useProject(({ company_id, project_id }) => ({ company_id, project_id }))
  const places = useLoad(
    ['video destinations'],
    (signal) => studio.request('destinations', null, { signal, read: readDestinations }),
    { reloadOn: ['companies', 'projects'] },
  )
  return (
    <>
      <Failures load={places} />
      <div className="qv-video-fields">
        {FIELDS.map(({ name, from, ...words }) => {
          const offered = places.data?.[from].map((place) => ({
            value: place.id,
            label: place.name || place.title || place.label,
          }))
          return (
            <SelectField
              key={name}
              {...words}
              field={name}
              disabled={readOnly || !offered}
              options={withChosen(offered, chosen[name])}
              value={chosen[name]}
              onChange={(value) => studio.change({ [name]: value })}
            />
          )
        })}
      </div>
    </>
  )
}

/** What is linked stays so, also where this user no longer sees it. */
function withChosen(
  offered: readonly SelectOption<number>[] | undefined,
  chosen: number | null,
): SelectOption<number | null>[] {
  const isMissing = chosen !== null && !offered?.some(({ value }) => value === chosen)
  const missing = offered ? 'Previously linked item — unavailable' : 'Linked item'
  return [
    { value: null, label: 'Unassigned' },
    ...(isMissing ? [{ value: chosen, label: missing }] : []),
    ...(offered ?? []),
  ]
}

function NotesField() {
  const studio = useVideoStudio()
  return (
    <TextAreaField
      label="Private production notes"
      aria-label="Production notes"
      field="video_notes"
      rows={6}
      maxLength={12_000}
      disabled={useReadOnly()}
      value={useProject(({ notes }) => notes)}
      onChange={(notes) => studio.change({ notes })}
    />
  )
}
