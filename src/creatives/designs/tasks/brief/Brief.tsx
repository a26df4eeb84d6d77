/*
 * Renders three steps that edit the open design's document: the brief text, the questionnaire
 * answers and the linked project. Each step reads its own part of the open design's state and
 * writes edits back through `changeDocument`, so no draft is kept in component state. Fields are
 * disabled while the design is read-only. The brief can also be handed to the assistant chat,
 * which needs a saved design without pending changes.
 */
import { Button, HintText, SelectField, TextAreaField, Toolbar } from '../../../../kit/ui/index.ts'
import { DesignQuestionnaire } from '../../../brands/questionnaire/DesignQuestionnaire.tsx'
import { CreativeTaskHeader } from '../../../kit/CreativeTaskHeader.tsx'
import { CreativeTaskStep } from '../../../kit/CreativeTaskStep.tsx'
import { useOwnProjects } from '../../../companiesAndProjects.ts'
import { useOpenDesignState, useStudio } from '../../../panel/useStudio.ts'
import { changeDocument } from '../../session/changeDocument.ts'
import { createDesignBriefPrompt } from '../prompts.ts'

/** The "Brief" section, where the user describes the purpose of the design. */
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
        <DesignBriefEditor />
      </CreativeTaskStep>
      <CreativeTaskStep
        number={2}
        title="Optional design details"
        hint="Tone, style, audience, and references"
      >
        <DesignBriefQuestionnaire />
      </CreativeTaskStep>
      <CreativeTaskStep
        number={3}
        title="Organize this design"
        hint="Link a project when you need one"
      >
        <DesignProjectSelect />
      </CreativeTaskStep>
    </>
  )
}

/**
 * Binds the text area directly to `brief` in the document, and offers the chat prompt for the
 * saved design.
 */
function DesignBriefEditor() {
  const { prefillChat, busy, design } = useStudio()
  // `brief` falls back to empty text, so the field stays controlled while no document is open.
  // `saved` supplies the ID and revision that the chat prompt names.
  const { brief, readOnly, dirty, saved } = useOpenDesignState((state) => ({
    brief: state.document?.brief ?? '',
    readOnly: state.readOnly,
    dirty: state.dirty,
    saved: state.saved,
  }))
  // The prompt names a saved revision, so the button is disabled while `dirty` is set: the
  // assistant would otherwise be sent to a revision without the latest edits. The `saved &&` check
  // in the click handler also narrows the type before `id` and `revision` are read.
  return (
    <>
      <TextAreaField
        label="Creative brief"
        assistantFieldName="creative_brief"
        rows={5}
        maxLength={12_000}
        placeholder="A flyer for nearby homeowners about our spring roof checks. It must say: Free inspections through May 31."
        value={brief}
        disabled={readOnly}
        onChange={(text) => changeDocument(design, { brief: text }, { undoStep: 'brief' })}
      />
      <Toolbar>
        <Button
          disabled={busy || dirty || !saved}
          onClick={() => saved && prefillChat(createDesignBriefPrompt(saved.id, saved.revision))}
        >
          Refine the brief with Quorvin
        </Button>
        {dirty && <HintText>Save your draft before discussing this version.</HintText>}
      </Toolbar>
    </>
  )
}

function DesignBriefQuestionnaire() {
  const { design } = useStudio()
  const { answers, readOnly } = useOpenDesignState((state) => ({
    answers: state.document?.questionnaire ?? NO_ANSWERS,
    readOnly: state.readOnly,
  }))
  return (
    <DesignQuestionnaire
      embedded
      value={answers}
      disabled={readOnly}
      onChange={(questionnaire) =>
        changeDocument(design, { questionnaire }, { undoStep: 'questionnaire' })
      }
    />
  )
}

/**
 * Declared once outside the component so that the selector returns the same object each time. A
 * literal `{}` inside the selector would be a new object on every run and look like a change to
 * anything that compares by identity.
 */
const NO_ANSWERS = {}

/** Value of the "no project" option in the project field of a design. */
const NO_PROJECT = 0

/**
 * Links the design to one of the user's projects, and sets the company along with it.
 */
function DesignProjectSelect() {
  const { design } = useStudio()
  const loadedProjects = useOwnProjects()
  // `loadedProjects` is kept apart from this fallback because the option label below must tell
  // "not loaded yet" from "loaded, but without the linked project".
  const projects = loadedProjects ?? []
  const { linkedProjectId, readOnly } = useOpenDesignState((state) => ({
    linkedProjectId: state.document?.project_id ?? NO_PROJECT,
    readOnly: state.readOnly,
  }))
  // True while the list is loading, and afterwards if the linked project isn't in it. An extra
  // option then keeps the select's value among its options. With project 7 linked and projects 3
  // and 5 loaded, it reads "Linked project #7"; before loading, it reads "Loading…".
  const isLinkedProjectMissing =
    linkedProjectId !== NO_PROJECT && !projects.some(({ id }) => id === linkedProjectId)
  // Project and company are written in one change so that they can't disagree. `NO_PROJECT` is
  // looked up like any other ID; when no project matches, both fields become null, which unlinks
  // the design.
  const linkDesignToProject = (id: number) => {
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
        assistantFieldName="creative_project"
        value={linkedProjectId}
        disabled={readOnly}
        onChange={linkDesignToProject}
        options={[
          { value: NO_PROJECT, label: 'Personal / quick design' },
          ...(isLinkedProjectMissing
            ? [
                {
                  value: linkedProjectId,
                  label: loadedProjects ? `Linked project #${linkedProjectId}` : 'Loading…',
                },
              ]
            : []),
          ...projects.map(({ id, project_name }) => ({ value: id, label: project_name })),
        ]}
      />
      <HintText>
        Project association organizes this private design; use Connections → Project review to
        explicitly share artwork and start a Project discussion.
      </HintText>
    </>
  )
}
