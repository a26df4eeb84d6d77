/*
 * Checks that the website editor neither loses nor duplicates content when saves overlap or their
 * responses get lost, and how it turns typed link destinations into URLs. The section tests spread
 * the fields returned by `mergeSavedSectionsIntoDraft` over a draft, then merge again with newer
 * saved sections. The saver tests replace the site with a function that takes prepared answers
 * from a queue, one per request. A saver remembers earlier attempts, so the order of clicks and
 * queued answers matters.
 */
import { expect, test } from 'vitest'
import { RequestError } from '../../../../lib/http.ts'
import type { Fields } from '../../../../lib/read.ts'
import { readContent, type PageSection } from './content.ts'
import { buildContentDraft, NEW_CONTENT_DRAFT, type ContentDraft } from './contentDraft.ts'
import { createSiteContentSaver } from './createSiteContentSaver.ts'
import { mergeSavedSectionsIntoDraft } from './mergeSections.ts'
import { parseLinkDestination } from './parseLinkDestination.ts'

/**
 * The key decides the ID: '2' gives 2, while 'new' gives NaN and therefore null, like a section
 * that the site hasn't saved yet. Apart from key and ID, sections only differ in their heading, so
 * equal headings mean equal content.
 */
const buildSection = (key: string, heading: string): PageSection => ({
  key,
  id: Number(key) || null,
  section_type: 'text',
  heading,
  content_html: '',
  settings: {},
  is_visible: 1,
})

test('editing a page section keeps changes that another user has saved in other sections', () => {
  const page = readContent({ id: 1 })!
  const begun = [
    buildSection('1', 'Hours'),
    buildSection('2', 'Prices'),
    buildSection('3', 'Old news'),
  ]
  // The user has moved Prices to the top, renamed Hours, deleted Old news and added a section
  // without an ID.
  const editedSections = [
    buildSection('2', 'Prices'),
    buildSection('1', 'My hours'),
    buildSection('new', 'Mine'),
  ]
  // Only `sections` is replaced, so `saved_sections` keeps the loaded ones. The first merge finds
  // edits but no base yet, so it returns just `base_sections`.
  const before = { ...buildContentDraft({ ...page, sections: begun }), sections: editedSections }
  const started = { ...before, ...mergeSavedSectionsIntoDraft(before) }
  expect(started.sections).toEqual(editedSections)
  // The form merges during each render and applies what it gets. Once nothing is left to merge,
  // the result has to be null, or rendering wouldn't settle.
  expect(mergeSavedSectionsIntoDraft(started)).toBeNull()

  const latest = [
    buildSection('1', 'Hours'),
    buildSection('2', 'New prices'),
    buildSection('3', 'Old news'),
  ]
  const merged = {
    ...started,
    saved_sections: latest,
    ...mergeSavedSectionsIntoDraft({ ...started, saved_sections: latest }),
  }
  // Section 2 gets the other user's heading because this user only moved it. Section 1 keeps this
  // user's heading, and section 3 stays deleted although it's still in the saved list.
  expect(merged.sections.map(({ heading }) => heading)).toEqual(['New prices', 'My hours', 'Mine'])
  expect(mergeSavedSectionsIntoDraft(merged)).toBeNull()
  // Without edits, the base is dropped, so that the next edit starts from the sections saved by
  // then.
  expect(mergeSavedSectionsIntoDraft({ ...merged, sections: latest })).toEqual({
    base_sections: null,
  })
})

test('a new page section isn’t duplicated if the response to saving it was lost', () => {
  const page = readContent({ id: 1 })!
  const hours = buildSection('1', 'Hours')
  const editedSections = [hours, buildSection('new', 'Mine'), buildSection('other', 'Mine, too')]
  const draft = { ...buildContentDraft({ ...page, sections: [hours] }), sections: editedSections }
  // The site has stored Mine with ID 2, but the draft still holds it without an ID.
  const latest = {
    ...draft,
    ...mergeSavedSectionsIntoDraft(draft),
    saved_sections: [hours, buildSection('2', 'Mine')],
  }
  // ID 2 is in neither the base nor the draft, so it's compared with the new sections. Mine
  // matches and is replaced by the saved version, while "Mine, too" has another heading and stays
  // new.
  const merged = { ...latest, ...mergeSavedSectionsIntoDraft(latest) }
  expect(merged.sections.map(({ id, heading }) => [id, heading])).toEqual([
    [1, 'Hours'],
    [2, 'Mine'],
    [null, 'Mine, too'],
  ])
  // The user adds another section with the same content on purpose.
  const withDuplicate = { ...merged, sections: [...merged.sections, buildSection('more', 'Mine')] }
  const later = {
    ...withDuplicate,
    saved_sections: [...latest.saved_sections, buildSection('3', 'Prices')],
  }
  // These are Hours, both sections named Mine, "Mine, too" and Prices. ID 2 is part of the base by
  // now, so it can't be matched with the second Mine, which stays a section of its own.
  expect(mergeSavedSectionsIntoDraft(later)?.sections).toHaveLength(5)
})

test.each([
  ['returns', true],
  ['doesn’t return', false],
])(
  'a new page section isn’t duplicated if the user edits it after the response to saving it was lost (the site %s its ID)',
  async (_, isTold) => {
    const [page, hours, mine] = [
      readContent({ id: 1 })!,
      buildSection('1', 'Hours'),
      buildSection('new', 'Mine'),
    ]
    // The answers are functions, so that a failure is thrown during the request and not when it's
    // queued.
    const answers: (() => PageSection[])[] = []
    const stored = [hours, buildSection('2', 'Mine')]
    const saves = createSiteContentSaver(
      async () => {
        const sections = answers.shift()!()
        // With null, the saver can learn the new ID only from its second function, which reads the
        // page.
        return isTold ? { ...page, sections } : null
      },
      async () => ({ ...page, sections: stored }),
    )
    const draft = buildContentDraft({ ...page, sections: [hours] })
    const clickSave = (sections: PageSection[], ...next: typeof answers) => {
      answers.push(...next)
      return saves.save({ ...draft, sections }, { sections }).catch(() => {})
    }
    const failWithStatus = (status: number) => () => {
      throw new RequestError('No.', 'http', status)
    }
    await clickSave([hours, mine], failWithStatus(502))
    const editedSections = [hours, { ...mine, heading: 'Mine, now' }]
    // Another user has saved the page in the meantime.
    await clickSave(editedSections, () => stored, failWithStatus(409))
    // `withKnownIds` has to give the edited section ID 2. Matching by content would fail, because
    // "Mine, now" differs from the stored Mine, and the result would have four sections.
    const merged = mergeSavedSectionsIntoDraft({
      ...draft,
      base_sections: [hours],
      saved_sections: [...stored, buildSection('3', 'Prices')],
      sections: saves.withKnownIds(editedSections),
    })
    expect(merged?.sections?.map(({ id, heading }) => [id, heading])).toEqual([
      [1, 'Hours'],
      [2, 'Mine, now'],
      [3, 'Prices'],
    ])
  },
)

// Complete links stay as typed, and all other input goes through `parseWebsiteUrl`. The second
// slash keeps '//elsewhere.example' from counting as a path on the site, unlike '/contact'.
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
])('in the website editor, the link destination %j is saved as %j', (input, address) => {
  expect(parseLinkDestination(input)).toBe(address)
})

test('a new website page is only created once, even if the site doesn’t return its ID', async () => {
  // False stands for a lost response, true for a success without a returned record.
  const answers = [false, true]
  const sent: unknown[] = []
  const { save } = createSiteContentSaver(async ({ title }) => {
    sent.push(title)
    if (!answers.shift()) throw new RequestError('No answer.', 'network')
    return null
  })
  const clickSave = (title: string) => save({ ...NEW_CONTENT_DRAFT, title }, { title })
  await expect(clickSave('A')).rejects.toThrow('No answer.')
  await expect(clickSave('B')).rejects.toThrow('first version is already on the site')
  await expect(clickSave('C')).rejects.toThrow('first version is already on the site')
  // Saving B first repeats A. The answer has no ID, so sending B could create a second page, and
  // it's refused. C is refused without any request.
  expect(sent).toEqual(['A', 'A'])
})

test('if the response to saving a new website page was lost, later edits are saved to the same page', async () => {
  const answers: (() => Fields)[] = []
  const sent: unknown[][] = []
  const { save } = createSiteContentSaver(async (body) => {
    sent.push([body['title'], body['id'], body['expected_hash']])
    return readContent(answers.shift()!()) ?? null
  })
  const loseResponse = () => {
    throw new RequestError('No answer.', 'network', 0)
  }
  const rejectSave = () => {
    throw new RequestError('This address is taken.', 'http', 409)
  }
  const clickSave = async (draft: ContentDraft, title: string, ...next: typeof answers) => {
    answers.push(...next)
    return save({ ...draft, title }, { title }).catch((failure: Error) => failure.message)
  }

  await clickSave(NEW_CONTENT_DRAFT, 'A', loseResponse)
  // The first title was saved, the second one rejected. The third one belongs to the same record.
  expect(
    await clickSave(NEW_CONTENT_DRAFT, 'B', () => ({ id: 7, content_hash: 'a' }), rejectSave),
  ).toBe('This address is taken.')
  await clickSave(NEW_CONTENT_DRAFT, 'C', () => ({ id: 7, content_hash: 'c' }))
  // B waits until the repeated A has returned ID 7 and its hash. C still uses hash 'a', because
  // the rejected B didn't change the record, and it gets the ID although its draft has none.
  expect(sent).toEqual([
    ['A', undefined, undefined],
    ['A', undefined, undefined],
    ['B', 7, 'a'],
    ['C', 7, 'a'],
  ])

  // Emptied in place, because the saver's function keeps adding to this same array.
  sent.length = 0
  const savedDraft = buildContentDraft(readContent({ id: 7, content_hash: 'c' })!)
  await clickSave(savedDraft, 'D', loseResponse)
  // The repeated request is rejected, but the user has corrected the input since.
  await clickSave(savedDraft, 'E', rejectSave, () => ({ id: 7, content_hash: 'e' }))
  // The rejected repeat of D doesn't stop E, which is sent with the hash that the draft was loaded
  // with.
  expect(sent).toEqual([
    ['D', 7, 'c'],
    ['D', 7, 'c'],
    ['E', 7, 'c'],
  ])
})
