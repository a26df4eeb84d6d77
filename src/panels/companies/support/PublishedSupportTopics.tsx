import { useStore } from '../../../kit/data/index.ts'
import { HintText } from '../../../kit/ui/index.ts'
import { normalizeForSearch } from '../../../lib/text.ts'
import { matchesTopicSearch, type KnowledgeDraftStore } from './knowledge.ts'

interface PublishedTopicsProps {
  draft: KnowledgeDraftStore
  search: string
}

const MAX_TOPICS = 8

/** Shows the saved answers that customers can get, without unsaved changes. */
export function PublishedSupportTopics({ draft, search }: PublishedTopicsProps) {
  const { enabled, topics, handoff } = useStore(draft, ({ saved }) => saved.document)
  const approved = topics.filter((topic) => topic.approved)
  const query = normalizeForSearch(search.trim())
  return (
    <div className="qv-support-topic">
      {enabled ? (
        <>
          {approved.length === 0 && <p>No approved topics yet.</p>}
          {approved
            .filter((topic) => matchesTopicSearch(topic, query))
            .slice(0, MAX_TOPICS)
            .map((topic, index) => (
              <article key={index}>
                <h4>{topic.title}</h4>
                <small>{topic.verbatim ? 'Exact wording' : 'Natural persona response'}</small>
                {topic.when && <p>{topic.when}</p>}
                <p>{topic.answer}</p>
              </article>
            ))}
          {handoff && (
            <article>
              <h4>Handoff guidance</h4>
              <p>{handoff}</p>
            </article>
          )}
        </>
      ) : (
        <p>Support knowledge is off. Existing company information and FAQs remain available.</p>
      )}
      <HintText>
        This shows the first eight saved answers matching your search. Narrow Find a topic to
        inspect another answer. Each channel keeps its existing permissions, privacy and handoff
        settings. Test a real question to review the response.
      </HintText>
    </div>
  )
}
