// Replaces the content of the `root` element, which must exist.
document.getElementById('root')!.textContent = 'Hello'
