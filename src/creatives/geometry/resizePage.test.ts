import { expect, test } from 'vitest'
import type { DesignElement, DesignPage } from '../document/records.ts'
import { resizePage } from './resizePage.ts'

const place = { x: 100, y: 100, width: 200, height: 100, fill: '#000000', name: '' }
const page: DesignPage = {
  title: 'Cover',
  width: 1080,
  height: 1080,
  background: '#ffffff',
  editor: { guides: [{ id: 'g', axis: 'y', position: 540 }] },
  elements: [
    { ...place, id: 'a', type: 'text', text: 'Roof', font_size: 8, text_lines: ['Roof'] },
    { ...place, id: 'b', type: 'image', group_id: 'g', file_id: 3 },
    {
      ...place,
      id: 'c',
      type: 'rect',
      group_id: 'g',
      animation: { mode: 'custom', from: { x: 9 } },
    },
  ] satisfies DesignElement[],
}

test('resizing a page to a taller format keeps relative positions and font sizes', () => {
  const story = resizePage(page, 1080, 1920, 'Cover · Story')
  const [words, picture, box] = story.elements
  expect(story).toMatchObject({ title: 'Cover · Story', width: 1080, height: 1920 })
  expect(story.editor?.guides?.[0]?.position).toBe(960)
  expect(words).toMatchObject({ font_size: 8, wrap: true, x: 100, width: 200 })
  expect(words?.y).toBeCloseTo(177.8, 1)
  expect(words).not.toHaveProperty('text_lines')
  expect(picture).toMatchObject({ image_fit: 'cover', group_id: box?.group_id })
  expect([picture?.group_id, picture?.id]).not.toContain('g')
})

test('resizing a page to a smaller format respects minimum sizes and shortens the movements of animated objects', () => {
  const line: DesignElement = { ...place, id: 'd', type: 'rect', height: 1 }
  const elements = [...page.elements, line]
  const [words, , box, thin] = resizePage({ ...page, elements }, 540, 540, '').elements
  expect(words).toMatchObject({ font_size: 5 })
  expect(box?.animation?.from).toEqual({ x: 4.5, y: 0 })
  expect(thin).toMatchObject({ width: 100, height: 1 })
})
