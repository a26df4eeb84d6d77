/** A sample web page in an answer of the assistant, with links, a select and a form. */
export const OFFER_PAGE = `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>Spring roof check</title>
<style>
  body { margin: 0; font: 16px/1.5 system-ui, sans-serif; color: #1d2b3a }
  header { padding: 3rem 2rem; background: #16324a; color: white }
  header a { margin-right: 1rem; color: #ffc58f }
  section { max-width: 40rem; padding: 2rem }
  input, select, button { padding: .5rem .75rem; font: inherit }
  button { border: 0; border-radius: 6px; background: #d9631e; color: white }
  output { font-weight: 700 }
  #questions { margin-top: 20rem }
</style>
</head>
<body>
<header>
  <nav onclick="event.stopPropagation()"><a href="#book">Book</a><a href="#questions">Questions</a></nav>
  <h1>Is your roof ready for spring?</h1>
  <p>A one-hour inspection, with photos and a straight answer.</p>
</header>
<section id="book">
  <h2>Book a check</h2>
  <p><label>Kind of roof
    <select>
      <option value="89">Shingles</option>
      <option value="129">Metal</option>
      <option value="149">Slate</option>
    </select></label>
    <output>$89</output></p>
  <form>
    <input name="name" placeholder="Your name" aria-label="Your name" required>
    <button>Book it</button>
  </form>
</section>
<section id="questions">
  <h2>Questions</h2>
  <p>Do I have to be home? No. We’ll send you the photos.</p>
</section>
<script>
  const price = document.querySelector('output')
  document.querySelector('select').onchange = ({ target }) => {
    price.textContent = '$' + target.value
  }
  document.querySelector('form').onsubmit = (event) => {
    event.preventDefault()
    const { value } = event.target.elements.name
    event.target.textContent = 'Thank you, ' + value + '. We will call you today.'
  }
</script>
</body>
</html>`
