import { useEffect, useRef, useState } from 'react'
import { useActionRunner, useForm } from '../../kit/data/index.ts'
import { useToast } from '../../kit/ui/index.ts'
import {
  buildTopicSuggestionsRequest,
  getDefaultSchedule,
  requestTopicSuggestions,
  startEditorialPlan,
  type PlanTarget,
  type PlanTopics,
} from './schedule.ts'

/** The topics that the service has suggested for a schedule, and the user's selection. */
export interface TopicProposal {
  /** The form's values when the topics were requested, as JSON. */
  formSnapshot: string
  plan: PlanTopics
  selectedTopics: string[]
}

/** The form for a new plan: it first requests topics, and then starts the plan with them. */
export function useScheduleForm(target: PlanTarget, onStarted: () => unknown) {
  const [initialSchedule] = useState(() => getDefaultSchedule(target.channel))
  const [proposal, setProposal] = useState<TopicProposal | null>(null)
  const toast = useToast(Infinity)
  const form = useForm(
    initialSchedule,
    async (schedule) => {
      if (!proposal) return schedule
      await startEditorialPlan(proposal.plan.token, proposal.selectedTopics)
      setProposal(null)
      toast(
        'Schedule started. Background preparation begins on the next processing cycle, normally within 15 minutes.',
      )
      void onStarted()
      return schedule
    },
    { createsRecord: true },
  )

  // Discard the topics when the user changes the form, because they no longer match it.
  const formSnapshot = JSON.stringify(form.values)
  if (proposal && proposal.formSnapshot !== formSnapshot) setProposal(null)

  const suggestion = useActionRunner()
  const topicRequest = useRef<AbortController>(null)
  useEffect(() => () => topicRequest.current?.abort(), [formSnapshot])
  const suggestTopics = () =>
    suggestion.run('suggest', async () => {
      topicRequest.current = new AbortController()
      const plan = await requestTopicSuggestions(
        buildTopicSuggestionsRequest(form.values, target),
        topicRequest.current.signal,
      )
      setProposal({ formSnapshot, plan, selectedTopics: [...new Set(plan.topics)] })
    })

  return {
    form,
    proposal,
    selectTopics: (selectedTopics: string[]) =>
      setProposal((current) => current && { ...current, selectedTopics }),
    suggestTopics,
    isSuggesting: suggestion.busy,
    suggestionError: suggestion.error,
  }
}
