/** The background of the poster that shows a user's score in a national mock exam. The page adds the score. */
export const scoreSheet = `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="1500" viewBox="0 0 750 1500">
<defs><linearGradient id="g" x2=".3" y2="1"><stop stop-color="#ffd9e4"/><stop offset="1" stop-color="#d9e4ff"/></linearGradient></defs>
<rect width="750" height="1500" fill="url(#g)"/>
<circle cx="700" cy="90" r="190" fill="#fff" opacity=".4"/><circle cx="30" cy="1420" r="230" fill="#fff" opacity=".4"/>
<rect x="60" y="200" width="630" height="860" rx="36" fill="#fff"/>
<path d="M150 920h450" stroke="#f3e2c8" stroke-width="3" stroke-dasharray="10 10"/>
<g font-family="PingFang SC,Noto Sans CJK SC,sans-serif" text-anchor="middle">
<text x="375" y="140" font-size="56" font-weight="600" fill="#c2386a">全国模考</text>
<text x="375" y="990" font-size="30" fill="#8a6230">考前考一次，心里更有底</text>
<g text-anchor="start"><text x="290" y="1210" font-size="32" font-weight="600" fill="#555">扫码来挑战</text><text x="290" y="1256" font-size="26" fill="#6b6b6b">看看你能考多少分</text></g></g>
<rect x="130" y="1150" width="140" height="140" rx="16" fill="#fff"/></svg>`
