import { ACCOUNT } from '../../company/company.ts'
import { dateFromNow, daysFromNow } from '../../company/dates.ts'
import type { BlogPost } from './posts.ts'

/** What is online, with the days since. */
const PUBLISHED: readonly [days: number, title: string][] = [
  [96, 'Slate or shingles? What each costs over thirty years'],
  [89, 'How we keep your garden clean while we work'],
  [82, 'Three quotes, one roof: how to compare them'],
  [75, 'What a roof inspection looks at, step by step'],
  [68, 'Moss on the roof: harmless or not?'],
  [61, 'Why flashing matters more than shingles'],
  [54, 'Before and after: Dunmore Hill chapel'],
  [47, 'Does insurance pay for storm damage?'],
  [40, 'A skylight without leaks'],
  [33, 'Solar panels on an old roof: first things first'],
  [26, 'When a repair is enough, and when it isn’t'],
  [19, 'Five signs that a roof won’t last the winter'],
  [12, 'What happens on the day your roof is replaced'],
  [5, 'Ice dams: how they begin and how to stop them'],
]

/** What is to come, with the days until then. */
const PLANNED: readonly [days: number, topic: string][] = [
  [8, 'How to read a roofing warranty'],
  [11, 'Attic air: the cheapest way to a longer-lasting roof'],
  [15, 'Choosing a color that suits the street'],
  [18, 'Who is liable when a branch falls on the roof?'],
  [22, 'Spring roof check: what you can see from the ground'],
  [25, 'Copper, zinc, aluminum: metals by the sea'],
  [29, 'What our crew wishes every homeowner knew'],
  [36, 'A flat roof over the garage'],
]

const paragraph = (text: string) => `<p>${text}</p>`

const write = (title: string, ...texts: string[]): Partial<BlogPost> => ({
  generated_title: title,
  generated_excerpt: texts[0] ?? '',
  generated_content: texts.map(paragraph).join('\n'),
  content_hash: `sample-${title.length}`,
})

export const SAMPLE: readonly Partial<BlogPost>[] = [
  ...PUBLISHED.map(([days, title]): Partial<BlogPost> => ({
    ...write(title, 'What we have learned from twenty years on the roofs around the harbor.'),
    topic: title,
    scheduled_date: dateFromNow(-days),
    status: 'published',
    published_at: daysFromNow(-days, '08:30'),
    wp_post_url: `https://${ACCOUNT.slug}.example/blog/${slugOf(title)}`,
  })),
  {
    topic: 'Cleaning gutters before the first frost',
    keywords: 'gutters, frost',
    scheduled_date: dateFromNow(1),
    status: 'approved',
    ...write(
      'Clean gutters before the first frost',
      'A blocked gutter is a small thing in October and a wet wall in January.',
      'Take out the leaves by hand, rinse from the far end, and look whether the water runs off freely. If it stands, the slope is wrong: that is a job for an hour, not for a day.',
    ),
  },
  {
    topic: 'Why customers choose us',
    keywords: 'award, family company',
    scheduled_date: dateFromNow(3),
    status: 'review',
    requires_review: true,
    review_flags: ['“Voted best roofer of the region”: add the source, or leave it out.'],
    ...write(
      'Why our neighbors call us first',
      'Voted best roofer of the region, and still a family company.',
      'You get the same two people from the first look to the last nail.',
    ),
  },
  {
    topic: 'Storm season: a checklist',
    keywords: 'storm, checklist',
    scheduled_date: `${dateFromNow(0)} 09:30:00`,
    status: 'failed',
    error_message: 'The website refused the post: its user may not publish.',
    ...write('Storm season: a checklist for your roof', 'Ten minutes now save a week later.'),
  },
  {
    topic: 'Our ten most beautiful roofs',
    scheduled_date: dateFromNow(-2),
    status: 'cancelled',
  },
  ...PLANNED.map(([days, topic]): Partial<BlogPost> => ({
    topic,
    scheduled_date: dateFromNow(days),
  })),
]

function slugOf(title: string): string {
  return title
    .toLowerCase()
    .replaceAll(/[^a-z0-9]+/g, '-')
    .replaceAll(/^-|-$/g, '')
}
