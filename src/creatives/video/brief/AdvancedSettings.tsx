import { ErrorNotices, Section, SelectField, TextAreaField } from '../../../kit/ui/index.ts'
import { getLinkSelectOptions, useCompanyAndProjectOptions } from '../../links.ts'
import { useBrief, useVideoStudio } from '../useVideo.ts'
import { useIsBriefReadOnly } from './fields.tsx'
import { VideoProductionSettings } from './VideoProductionSettings.tsx'

/** A section with settings that most videos don't need. */
export const AdvancedSettings = ({ title }: { title: string }) => (
  <Section title={title} mountOnOpen>
    <VideoProductionSettings />
    <CompanyAndProjectFields />
    <ProductionNotesField />
  </Section>
)

const FIELDS = [
  {
    name: 'company_id',
    from: 'companies',
    label: 'Company / client',
    'aria-label': 'Video company',
  },
  { name: 'project_id', from: 'projects', label: 'Project', 'aria-label': 'Video project' },
] as const

/** Fields for the company and the project that the video belongs to. */
function CompanyAndProjectFields() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const selectedIds = useBrief(({ company_id, project_id }) => ({ company_id, project_id }))
  const links = useCompanyAndProjectOptions()
  return (
    <>
      <ErrorNotices loadState={links.load} />
      <div className="qv-video-fields">
        {FIELDS.map(({ name, from, ...words }) => (
          <SelectField
            key={name}
            {...words}
            assistantFieldName={name}
            disabled={readOnly || !links[from]}
            options={getLinkSelectOptions(
              links[from],
              selectedIds[name],
              'Previously linked item — unavailable',
            )}
            value={selectedIds[name]}
            onChange={(value) => studio.changeDraft({ [name]: value })}
          />
        ))}
      </div>
    </>
  )
}

function ProductionNotesField() {
  const studio = useVideoStudio()
  return (
    <TextAreaField
      label="Private production notes"
      aria-label="Production notes"
      assistantFieldName="video_notes"
      rows={6}
      maxLength={12_000}
      disabled={useIsBriefReadOnly()}
      value={useBrief(({ notes }) => notes)}
      onChange={(notes) => studio.changeDraft({ notes })}
    />
  )
}
