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

const UNAVAILABLE_LINK = 'Previously linked item — unavailable'

/** Fields for the company and the project that the video belongs to. */
function CompanyAndProjectFields() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const { companyId, projectId } = useBrief((project) => ({
    companyId: project.company_id,
    projectId: project.project_id,
  }))
  const { load, companies, projects } = useCompanyAndProjectOptions()
  return (
    <>
      <ErrorNotices loadState={load} />
      <div className="qv-video-fields">
        <SelectField
          label="Company / client"
          aria-label="Video company"
          assistantFieldName="company_id"
          disabled={readOnly || !companies}
          options={getLinkSelectOptions(companies, companyId, UNAVAILABLE_LINK)}
          value={companyId}
          onChange={(company_id) => studio.changeDraft({ company_id })}
        />
        <SelectField
          label="Project"
          aria-label="Video project"
          assistantFieldName="project_id"
          disabled={readOnly || !projects}
          options={getLinkSelectOptions(projects, projectId, UNAVAILABLE_LINK)}
          value={projectId}
          onChange={(project_id) => studio.changeDraft({ project_id })}
        />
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
