import { expect, test } from 'vitest'
import { readSourceLinks } from './sources.ts'

test('sources are listed once per site, and only if they are web pages', () => {
  const sources = [
    { link: 'https://a.example/1', host: 'a.example', favicon: 'https://a.example/icon.png' },
    { link: 'https://a.example/2', host: 'a.example' },
    { link: 'javascript:alert(1)', host: 'b.example' },
    { link: 'data:text/html,x', host: 'c.example' },
    { link: 'https://d.example', host: '' },
    { link: 'https://e.example', host: 'e.example', favicon: 'javascript:alert(1)', title: 7 },
    null,
    'https://f.example',
  ]
  const links = readSourceLinks(sources)
  expect(links.map(({ link }) => link)).toEqual(['https://a.example/1', 'https://e.example'])
  expect(links[0]?.icon).toBe('https://a.example/icon.png')
  expect(links[1]).toMatchObject({ title: undefined })
  expect(links[1]?.icon).not.toContain('javascript')
  expect(readSourceLinks('https://a.example')).toEqual([])
})
