import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { Donut } from './Donut.tsx'

const SPENT = [
  { name: 'Materials', value: 2480, color: 'var(--qv-cat-blue)' },
  { name: 'Travel', value: 640, color: 'var(--qv-cat-yellow)' },
  { name: 'Tools', value: 380, color: 'var(--qv-cat-pink)' },
]

export default {
  title: 'Charts',
  examples: {
    'Shares of a sum': () => {
      const [isJanuary, setJanuary] = useState(false)
      return (
        <>
          <Donut slices={isJanuary ? SPENT.slice(1) : SPENT}>
            <span>Total</span>
            <strong>{isJanuary ? '$1,020' : '$3,500'}</strong>
          </Donut>
          <Button size="small" onClick={() => setJanuary(!isJanuary)}>
            Another month
          </Button>
        </>
      )
    },
    'Less than the whole, small': () => (
      <Donut slices={SPENT.slice(0, 2)} total={4000} size={100}>
        78%
      </Donut>
    ),
    'Nothing yet': () => (
      <Donut slices={[]} size={100}>
        $0
      </Donut>
    ),
  },
} satisfies GalleryEntry
