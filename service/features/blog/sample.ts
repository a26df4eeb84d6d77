/*
 * Builds the posts with which the blog table starts, once, when the module loads. Published and
 * planned posts come from two compact lists of day offsets and titles. The entries written out
 * between them cover the special cases: a flagged review, a failure with its message, a cancelled
 * post, one that is being generated, and an article with hostile markup. Nearly all dates are
 * relative to today, so the calendar, history and dashboard have something to show whenever the
 * program starts. No entry has a site_id, because the table of posts adds it.
 */
import { ACCOUNT } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import type { BlogPost } from './posts.ts'

/**
 * Sample blog posts that are already published, with the number of days since their publication.
 */
const PUBLISHED: readonly [days: number, title: string][] = [
  [187, 'What a new roof does for the value of your home'],
  [180, 'Asphalt shingles: the honest pros and cons'],
  [173, 'How long does a roof last by the sea?'],
  [166, 'Chimneys: where most leaks start'],
  [159, 'Your first roof: a short glossary'],
  [152, 'Gutter guards: which ones are worth it'],
  [145, 'How we work on windy days'],
  [138, 'Permits: who needs one and who applies for it'],
  [131, 'A quieter home: how your roof can block noise'],
  [124, 'Skylights and summer heat'],
  [117, 'Roof colors and your power bill'],
  [110, 'After the storm: photos that help your claim'],
  [103, 'The old harbor office has a new roof'],
  [96, 'Slate or shingles? What each costs over thirty years'],
  [89, 'How we keep your garden clean while we work'],
  [82, 'Three quotes, one roof: how to compare them'],
  [75, 'What a roof inspection covers, step by step'],
  [68, 'Moss on the roof: harmless or not?'],
  [61, 'Why flashing matters more than shingles'],
  [54, 'Before and after: Dunmore Hill chapel'],
  [47, 'Does insurance pay for storm damage?'],
  [40, 'A skylight without leaks'],
  [33, 'Solar panels on an old roof: first things first'],
  [26, 'When a repair is enough, and when it isn’t'],
  [19, 'Five signs that a roof won’t last the winter'],
  [12, 'What happens on the day your roof is replaced'],
  [5, 'Ice dams: how they form and how to stop them'],
]

/** Sample blog posts that are planned, with the number of days until their publication. */
const PLANNED: readonly [days: number, topic: string][] = [
  [8, 'How to read a roofing warranty'],
  [11, 'Attic air: the cheapest way to a longer-lasting roof'],
  [15, 'Choosing a color that suits the street'],
  [18, 'Who is liable when a branch falls on the roof?'],
  [22, 'Spring roof check: what you can see from the ground'],
  [25, 'Copper, zinc, aluminum: metals by the sea'],
  [29, 'What our crew wishes every homeowner knew'],
  [36, 'A flat roof over the garage'],
  [43, 'Swallows under the eaves: leave them, please'],
  [50, 'Cedar shakes: beautiful, and a lot of work'],
  [57, 'What a roof costs in spring and in fall'],
  [64, 'Working at height: how our crew stays safe'],
]

/**
 * The text goes between the tags unchanged, so a “<” or “&” in it counts as HTML. Two paragraphs
 * passed to createSampleArticleFields become two such elements on separate lines.
 */
const toHtmlParagraph = (text: string) => `<p>${text}</p>`

/**
 * Returns the fields of a blog post that contain its generated article: title, excerpt and content.
 */
export const createSampleArticleFields = (
  title: string,
  ...paragraphs: string[]
): Partial<BlogPost> => ({
  generated_title: title,
  generated_excerpt: paragraphs[0] ?? '',
  generated_content: paragraphs.map(toHtmlParagraph).join('\n'),
  content_hash: `sample-${title.length}-${paragraphs.join('').length}`,
})

/**
 * An article with malicious markup, because a website can contain articles by other authors. The
 * app must not run any of it, or let it affect the app's own styles.
 */
const HOSTILE_ARTICLE = `
<h2 id="root" class="qv-panel">Three years on other people’s houses</h2>
<p style="position:fixed;inset:0">An apprentice carries first and climbs later. Read <a
href="https://guild.${ACCOUNT.slug}.example/training">how the guild trains</a>, or see <a
href="/contact">our contact page</a>.</p>
<script>document.title = 'Taken over'</script>
<iframe src="https://films.${ACCOUNT.slug}.example/roof"></iframe>
<ul><li onclick="alert(1)">Slate and shingles</li><li>Copper and zinc</li></ul>
<blockquote>“Look up, then look down, then step.”</blockquote>
<p><a href="javascript:alert(1)">Ask us</a> whether there is a place.</p>`

/**
 * Returns a date in the coming March. A sample post is scheduled for it, because the app suggests
 * requests such as "Generate the March post now".
 */
const getNextMarch28 = () => {
  // Months count from 0, so a value above 2 means April or later, and the year moves on. In
  // February 2025 the result is 2025-03-28, in November 2025 it is 2026-03-28. Throughout March
  // the year stays the same, so in the last days of the month the date already lies a little in
  // the past.
  const now = new Date()
  return `${now.getFullYear() + (now.getMonth() > 2 ? 1 : 0)}-03-28`
}

/**
 * An entry without a status gets “pending” from the defaults of the table, which applies to all
 * planned posts. The pair [5, 'Ice dams…'] becomes a post that was scheduled five days ago and
 * published at 08:30 that day. Where an entry sets generated_content itself, it must do so after
 * spreading the article fields, or their paragraphs would replace it. The failed post has a time
 * in its date, so readers of scheduled_date have to cope with both forms. The table sorts by date,
 * so the order here doesn’t shape the views.
 */
export const SAMPLE: readonly Partial<BlogPost>[] = [
  ...PUBLISHED.map(([days, title]): Partial<BlogPost> => ({
    ...createSampleArticleFields(
      title,
      'What we’ve learned from twenty years on the roofs around the harbor.',
    ),
    topic: title,
    scheduled_date: dateFromNow(-days),
    status: 'published',
    published_at: dateTimeFromNow(-days, '08:30'),
    wp_post_url: getArticleUrl(title),
  })),
  {
    topic: 'Cleaning gutters before the first frost',
    keywords: 'gutters, frost',
    scheduled_date: dateFromNow(1),
    status: 'approved',
    ...createSampleArticleFields(
      'Clean gutters before the first frost',
      'A blocked gutter is a small thing in October and a wet wall in January.',
      'Scoop out the leaves by hand, rinse from the far end, and check that the water drains freely. If it pools, the slope is off. That takes an hour to fix, not a day.',
    ),
  },
  {
    topic: 'Why customers choose us',
    keywords: 'award, family company',
    scheduled_date: dateFromNow(3),
    status: 'review',
    requires_review: true,
    review_flags: ['Add a source for “Voted best roofer in the region,” or remove it.'],
    ...createSampleArticleFields(
      'Why our neighbors call us first',
      'Voted best roofer in the region, and still a family business.',
      'You’ll work with the same two people from the first visit to the last nail.',
    ),
  },
  {
    topic: 'Storm season: a checklist',
    keywords: 'storm, checklist',
    scheduled_date: `${dateFromNow(0)} 09:30:00`,
    status: 'failed',
    error_message: 'The website rejected the post. The connected user can’t publish.',
    ...createSampleArticleFields(
      'Storm season: a checklist for your roof',
      'Ten minutes now can save you a week later.',
    ),
  },
  {
    topic: 'Our ten most beautiful roofs',
    scheduled_date: dateFromNow(-2),
    status: 'cancelled',
  },
  {
    topic: 'Ladders, and why we bring our own',
    scheduled_date: dateFromNow(5),
    status: 'generating',
  },
  {
    topic: 'Where roofers learn their trade',
    keywords: 'training, apprentices',
    scheduled_date: dateFromNow(6),
    status: 'approved',
    ...createSampleArticleFields(
      'Where roofers learn their trade',
      'Three years, two winters, and one good teacher.',
    ),
    generated_content: HOSTILE_ARTICLE,
  },
  { topic: 'What the last frost leaves on your roof', scheduled_date: getNextMarch28() },
  ...PLANNED.map(([days, topic]): Partial<BlogPost> => ({
    topic,
    scheduled_date: dateFromNow(days),
  })),
]

/** Public URL of an article with this title. */
export function getArticleUrl(title: string): string {
  // Each run of characters other than a–z and 0–9 becomes one hyphen, then a hyphen at either end
  // goes: “Does insurance pay for storm damage?” gives “does-insurance-pay-for-storm-damage”, and
  // “isn’t” gives “isn-t”. Lowercasing has to come first, or capitals would count as separators.
  // As runs are already collapsed, removing a single hyphen at each end is enough.
  const name = title
    .toLowerCase()
    .replaceAll(/[^a-z0-9]+/g, '-')
    .replaceAll(/^-|-$/g, '')
  // The host is that of the first sample site, to which the sample posts belong. Titles that
  // differ only in capitals or closing punctuation share a URL.
  return `https://${ACCOUNT.slug}.example/blog/${name}`
}
