const inMegabytes = (bytes: number) =>
  (bytes / 1024 ** 2).toLocaleString(document.documentElement.lang || 'en', {
    minimumFractionDigits: 1,
    maximumFractionDigits: 1,
  });

/** Shows in the player, until the film can play, how much of it has come. */
export function draw(player: HTMLVideoElement, loaded: number, total: number): void {
  const words = (total ? [loaded, total] : [loaded]).map(inMegabytes).join(' / ');
  const bar = (width: number, opacity: number) =>
    `<rect x="90" y="128" width="${width}" height="6" rx="3" opacity="${opacity}"/>`;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180" fill="#fff">
    <rect width="320" height="180" fill="#000"/>
    <text x="160" y="116" text-anchor="middle" font-family="sans-serif" font-size="16">${words} MB</text>
    ${total ? bar(140, 0.3) + bar((140 * loaded) / total, 1) : ''}</svg>`;
  const poster = `data:image/svg+xml,${encodeURIComponent(picture)}`;
  if (player.poster !== poster) player.poster = poster;
}
