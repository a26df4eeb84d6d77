/*
 * Lets the assistant find the dashboard's news and blog posts as entries of one topic, built from
 * the same sample sections that the home screen shows.
 */
import type { Topic } from '../../assistant/topics.ts'
import { dateFromNow } from '../../company/dates.ts'
import { createSampleDashboardSections } from './sample.ts'

export const topics: readonly Topic[] = [
  {
    called: 'headlines',
    states: ['Quorvin'],
    pattern: /\b(?:news|headlines|topics that i follow|changed in quorvin)\b/i,
    example: 'What is new in the topics that I follow?',
    // Headlines and slugs serve as ids, so each must be unique. News always carries today's date
    // as its change, while posts carry none.
    entries() {
      const { news, blog_posts: posts } = createSampleDashboardSections()
      return [
        ...news.map(({ headline, source, category }) => ({
          id: headline,
          title: headline,
          is: [category],
          changed: dateFromNow(0),
          facts: { Source: source },
        })),
        ...posts.map(({ slug, title, excerpt }) => ({
          id: slug,
          title,
          is: ['Quorvin'],
          text: excerpt,
        })),
      ]
    },
  },
]
