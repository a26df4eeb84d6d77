import type { KeyboardEvent, ReactNode } from 'react'
import { Button, Chip, Chips, TextField } from '../../kit/ui/index.ts'
import { SettingsCard } from '../account/SettingsCard.tsx'
import type { TopicListName, TopicSelection } from './useTopicSelection.ts'

interface TopicsCardProps {
  title: string
  /** Label of the field for adding a custom topic. */
  inputLabel: string
  assistantFieldName: string
  list: TopicListName
  suggestedTopics: readonly string[]
  selectedTopics: readonly string[]
  topicSelection: TopicSelection
  children: ReactNode
}

/**
 * Card for selecting what the assistant should know about: first the suggested topics or tools,
 * then those that the user has added.
 */
export function IndustryTopicsCard(props: TopicsCardProps) {
  const {
    title,
    inputLabel,
    assistantFieldName,
    list,
    suggestedTopics,
    selectedTopics,
    topicSelection,
    children,
  } = props
  // The user's own topics are only listed while they are selected, so unselecting one removes it.
  const topics = new Set([...suggestedTopics, ...selectedTopics])
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    // Prevent Enter from submitting the surrounding form, which would save all settings.
    event.preventDefault()
    topicSelection.addTypedTopic(list)
  }
  return (
    <SettingsCard title={title}>
      {children}
      <Chips role="group" aria-label={title}>
        {[...topics].map((topic) => (
          <Chip
            key={topic}
            label={topic}
            pressed={selectedTopics.includes(topic)}
            onClick={() => topicSelection.toggleTopic(list, topic)}
            onRemove={
              suggestedTopics.includes(topic)
                ? undefined
                : () => topicSelection.toggleTopic(list, topic)
            }
          />
        ))}
      </Chips>
      <div className="qv-settings-add">
        <TextField
          label={inputLabel}
          hideLabel
          placeholder={`${inputLabel}...`}
          assistantFieldName={assistantFieldName}
          value={topicSelection.input[list]}
          onChange={(text) => topicSelection.changeInput(list, text)}
          onKeyDown={handleKeyDown}
        />
        <Button onClick={() => topicSelection.addTypedTopic(list)}>+ Add</Button>
      </div>
    </SettingsCard>
  )
}
