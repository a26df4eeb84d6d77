import { Button, Hint, SelectField, TextAreaField, Toolbar } from '../../../../kit/ui/index.ts'
import { DesignQuestionnaire } from '../../../brands/questionnaire/DesignQuestionnaire.tsx'
import { CreativeTaskHeader } from '../../../kit/CreativeTaskHeader.tsx'
import { CreativeTaskStep } from '../../../kit/CreativeTaskStep.tsx'
import { useOwnProjects } from '../../../owners.ts'
import { useDesign, useStudio } from '../../../panel/useStudio.ts'
import { changeDocument } from '../changeDocument.ts'
import { refineBrief } from '../prompts.ts'

/** What the design is for. */
export default function Brief() {
  return (
    <>
      <CreativeTaskHeader section="Brief" />
      <CreativeTaskStep
        number={1}
        title="What are you making?"
        hint="Start with the goal, audience, and words that must appear."
        open
      >
        <BriefText />
      </CreativeTaskStep>
      <CreativeTaskStep
        number={2}
        title="Optional design details"
        hint="Tone, style, audience, and references"
      >
        <Details />
      </CreativeTaskStep>
      <CreativeTaskStep
        number={3}
        title="Organize this design"
        hint="Link a project when you need one"
      >
        <ProjectLink />
      </CreativeTaskStep>
    </>
  )
}

function BriefText() {
  const { ask, busy, design } = useStudio()
  const { brief, readOnly, dirty, saved } = useDesign((open) => ({
    brief: open.document?.brief ?? '',
    readOnly: open.readOnly,
    dirty: open.dirty,
    saved: open.saved,
  }))
  return (
    <>
      <TextAreaField
        label="Creative brief"
        field="creative_brief"
        rows={5}
        maxLength={12_000}
        placeholder="A flyer for our spring roof check. For homeowners nearby. It must say: free inspection until May 31."
        value={brief}
        disabled={readOnly}
        onChange={(text) => changeDocument(design, { brief: text }, 'brief')}
      />
      <Toolbar>
        <Button
          disabled={busy || dirty || !saved}
          onClick={() => saved && ask(refineBrief(saved.id, saved.revision))}
        >
          Refine the brief with Quorvin
        </Button>
        {dirty && <Hint>Save your draft before discussing this version.</Hint>}
      </Toolbar>
    </>
  )
}

function Details() {
  const { design } = useStudio()
  const { answers, readOnly } = useDesign((open) => ({
    answers: open.document?.questionnaire ?? NO_ANSWERS,
    readOnly: open.readOnly,
  }))
  return (
    <DesignQuestionnaire
      embedded
      value={answers}
      disabled={readOnly}
      onChange={(questionnaire) => changeDocument(design, { questionnaire }, 'questionnaire')}
    />
  )
}

const NO_ANSWERS = {}

/** Option value for a design without a project. */
const NONE = 0

function ProjectLink() {
  const { design } = useStudio()
  const known = useOwnProjects()
  const projects = known ?? []
  const { linked, readOnly } = useDesign((open) => ({
    linked: open.document?.project_id ?? NONE,
    readOnly: open.readOnly,
  }))
  const isUnknown = linked !== NONE && !projects.some(({ id }) => id === linked)
  const link = (id: number) => {
    const project = projects.find((each) => each.id === id)
    changeDocument(design, {
      project_id: project?.id ?? null,
      company_id: project?.company_id ?? null,
    })
  }
  return (
    <>
      <SelectField
        label="Project"
        field="creative_project"
        value={linked}
        disabled={readOnly}
        onChange={link}
        options={[
          { value: NONE, label: 'Personal / quick design' },
          ...(isUnknown
            ? [{ value: linked, label: known ? `Linked project #${linked}` : 'Loading…' }]
            : []),
          ...projects.map(({ id, project_name }) => ({ value: id, label: project_name })),
        ]}
      />
      <Hint>
        Project association organizes this private design; use Connections → Project review to
        explicitly share artwork and start a Project discussion.
      </Hint>
    </>
  )
}
