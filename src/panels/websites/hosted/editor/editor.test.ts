import { expect, test } from 'vitest'
import { draftOf, readContent, rebaseSections, type PageSection } from './content.ts'
import { linkDestination } from './linkDestination.ts'

const section = (key: string, heading: string): PageSection => ({
  key,
  id: Number(key) || null,
  section_type: 'text',
  heading,
  content_html: '',
  settings: {},
  is_visible: 1,
})

test('what is typed in one section puts nothing back that somebody else has saved in another', () => {
  const page = readContent({ id: 1 })!
  const begun = [section('1', 'Hours'), section('2', 'Prices'), section('3', 'Old news')]
  const typed = [section('2', 'Prices'), section('1', 'My hours'), section('new', 'Mine')]
  const before = { ...draftOf({ ...page, sections: begun }), sections: typed }
  const started = { ...before, ...rebaseSections(before) }
  expect(started.sections).toEqual(typed)
  expect(rebaseSections(started)).toBeNull()

  const latest = [section('1', 'Hours'), section('2', 'New prices'), section('3', 'Old news')]
  const merged = {
    ...started,
    saved_sections: latest,
    ...rebaseSections({ ...started, saved_sections: latest }),
  }
  expect(merged.sections.map(({ heading }) => heading)).toEqual(['New prices', 'My hours', 'Mine'])
  expect(rebaseSections(merged)).toBeNull()
  expect(rebaseSections({ ...merged, sections: latest })).toEqual({ begun_sections: null })
})

test.each([
  ['example.com', 'https://example.com/'],
  ['http://example.com/a', 'http://example.com/a'],
  ['/contact', '/contact'],
  ['#prices', '#prices'],
  ['tel:+15550100112', 'tel:+15550100112'],
  ['mailto:maya@brightwater.example', 'mailto:maya@brightwater.example'],
  ['//elsewhere.example', 'https://elsewhere.example/'],
  ['javascript:alert(1)', undefined],
  ['our prices', undefined],
])('a link to %j leads to %j', (typed, address) => {
  expect(linkDestination(typed)).toBe(address)
})
