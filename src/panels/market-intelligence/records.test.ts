import { expect, test } from 'vitest'
import { readDeepDive } from './records.ts'

test.each([
  ['{}', {}],
  ['{"article_sample_count":null}', { article_sample_count: null }],
  [
    '{"article_sample_count":0,"blog_post_count":9}',
    { article_sample_count: 0, blog_post_count: 9 },
  ],
])(
  'a deep dive with the content analysis %s only has the article counts that the service sent',
  (content_analysis, expected) => {
    expect(readDeepDive({ id: 1, content_analysis })?.content_analysis).toEqual(expected)
  },
)
