/** A sample notice from the service. Its HTML has its own colors, which the app replaces. */
export const NOTICE = `<style>h3 { color: red }</style>
<div style="border-left: 3px solid #f57f32; padding: 4px 0 4px 16px; font-family: -apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, sans-serif">
  <h3 style="color: #ffffff; margin: 0 0 8px">
    <svg width="18" height="18" viewBox="0 0 24 24"><path d="M5 12l5 5L20 7" fill="none" stroke="#22c55e" stroke-width="3"/></svg>
    What came in overnight
  </h3>
  <table style="width: 100%">
    <tr>
      <th style="text-align: left; color: #a0a0a0; padding: 6px 0">From</th>
      <th style="text-align: left; color: #a0a0a0; padding: 6px 0">About</th>
      <th style="text-align: right; color: #a0a0a0; padding: 6px 0">Priority</th>
    </tr>
    <tr>
      <td style="padding: 6px 0; border-top: 1px solid rgba(255,255,255,0.1)">Dana Whitfield</td>
      <td style="padding: 6px 0; border-top: 1px solid rgba(255,255,255,0.1)">Harbor Street: can we start on Monday?</td>
      <td style="padding: 6px 0; border-top: 1px solid rgba(255,255,255,0.1); text-align: right">
        <span style="background: rgba(239, 68, 68, 0.1); color: #ef4444; border-radius: 4px; padding: 2px 8px">high</span>
      </td>
    </tr>
    <tr>
      <td style="padding: 6px 0; border-top: 1px solid rgba(255,255,255,0.1)">Milton Bakery</td>
      <td style="padding: 6px 0; border-top: 1px solid rgba(255,255,255,0.1)">The certificate arrived, thank you</td>
      <td style="padding: 6px 0; border-top: 1px solid rgba(255,255,255,0.1); text-align: right">
        <span style="background: rgba(34, 197, 94, 0.1); color: #22c55e; border-radius: 4px; padding: 2px 8px">low</span>
      </td>
    </tr>
  </table>
  <p style="color: #999; margin: 12px 0 0">Two newsletters were left out. <a href="https://example.com/rules" target="_blank" style="color: #f57f32">Change the rules</a></p>
</div>`
