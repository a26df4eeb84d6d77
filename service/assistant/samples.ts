/**
 * Provides fixed sample content: an answer with a Python script, an answer that uses many kinds of
 * Markdown, and two SVG drawings. The long texts are template literals, so inline backticks are
 * escaped and code blocks take their fence from one shared constant. The Markdown answer is a
 * function because the caller supplies the ids for its links and cards. Both drawings pass through
 * the same SVG frame, one left as markup and one turned into a data URL.
 */
const fence = '```'

/**
 * Braces such as `{name:<20}` reach the reader unchanged because no dollar sign precedes them. A
 * dollar sign directly before a brace would be evaluated here as TypeScript.
 */
export const CODE = `This adds up each crew member’s hours:

${fence}python
import csv
from collections import defaultdict


def hours_by_person(path):
    totals = defaultdict(float)
    with open(path, newline="") as file:
        for row in csv.DictReader(file):
            if not row["hours"]:
                continue
            totals[row["name"]] += float(row["hours"])
    return dict(totals)


def main():
    totals = hours_by_person("timesheet.csv")
    for name, hours in sorted(totals.items()):
        print(f"{name:<20} {hours:6.2f}")


main()
${fence}

Run it in the folder that contains \`timesheet.csv\`.`

interface Linked {
  /** Ids of the stored records that the sample answer refers to. */
  table: number
  video: number
  conversation: number
  /** Id of a running email export that the sample answer refers to. */
  collection: string
  /** Id of a full document review that the sample answer refers to. */
  review: number
}

export const createMarkdownSampleAnswer = ({
  table,
  video,
  conversation,
  collection,
  review,
}: Linked) => `# A first heading

A paragraph with **bold**, *italic*, ~~struck~~ and \`inline code\`, a [link](https://example.com) and a bare address: https://example.com/roofs.

## Lists

- Shingles
  - slate gray
  - weathered wood
- Flashing

1. Strip the old roof
2. Check the boards
3. Lay the underlayment

- [x] Permit
- [ ] Dumpster

## Table

| Slope | Squares | Cost |
| :--- | :---: | ---: |
| Front | 8.5 | $5,440 |
| Rear | 10 | $6,460 |

> A quotation with a second line:
> measure twice, order once.

### Code

${fence}js
const squares = (feet) => feet / 100
${fence}

---

An icon :qv-icon:calendar: in the text, an emoji 🏠, and <b>markup</b> that must not act.

:::writing
A draft that stands on its own.
:::

## Links of the service

- A file to look at or download: [roof-sizes.csv](/api/files/${table}/download)
- [Another conversation](/v2/chat?thread=${conversation}), [your contacts](#qv-open-contacts), [your profile](#qv-open-profile), [your routines](#qv-open-routines)
- [Renew the access](#qv-refresh-drive) [Add files](#qv-add-drive-files)

A picture from elsewhere: ![The roof in spring](https://example.com/roof.jpg)

## Cards

[[REVIEW_CARD:${review}]]

[[EMAIL_TRIAGE_RUN:00000000-0000-4000-8000-000000000001:0]]

[[VIDEO_FILE:${video}]]

[[EMAIL_EXPORT_RUN:${collection}]]

A sentence with a note.[^1]

[^1]: It stands at the end.`

/**
 * The body is inserted without escaping, so it must be valid SVG markup, drawn in coordinates from
 * 0 to 640 and 0 to 360.
 */
const createSvg = (body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 360" width="640" height="360">${body}</svg>`

/**
 * Later shapes cover earlier ones. The walls start at 190 and are 130 high, so they end at 320,
 * exactly where the ground begins.
 */
export const PICTURE = createSvg(
  '<rect width="640" height="360" fill="#cfe3f1"/><path d="M90 190 320 70l230 120z" fill="#475569"/><path d="M130 190h380v130H130z" fill="#f3ead9"/><path d="M290 230h60v90h-60z" fill="#8b5e3c"/><path d="M0 320h640v40H0z" fill="#7fa66b"/>',
)

/**
 * Encoding is required because the colors contain `#`, which would otherwise start the fragment of
 * the URL and cut the image off. The blue route uses relative steps from 60,238 and ends at
 * 419,47, under the red circle, so moving one step also moves the end.
 */
export const ROUTE_MAP = `data:image/svg+xml,${encodeURIComponent(
  createSvg(
    '<rect width="640" height="360" fill="#e8ecef"/><path d="M0 250 640 120M180 0l90 360M430 0 380 360" stroke="#fff" stroke-width="14"/><path d="m60 238 157-32 34 134-34-134 190-39 12-120" fill="none" stroke="#2563eb" stroke-width="7"/><circle cx="60" cy="238" r="11" fill="#2563eb"/><circle cx="419" cy="47" r="11" fill="#dc2626"/>',
  ),
)}`
