/** The pages of the countdown and of the region overlays, as data URLs. Each has a preload script of its own. */

const asUrl = (html: string) => `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;

/**
 * The lines cross at 12,12, which must stay equal to the hotspot given after the cursor's url in
 * overlayPage. The markup is percent-encoded there, since its double quotes would otherwise end
 * the CSS string. Encoding the whole page encodes it once more, and loading the page undoes just
 * that outer layer.
 */
const crosshair = `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24">
  <circle cx="12" cy="12" r="6" fill="lightgrey" opacity="0.5"/>
  <path d="M12 0v24M0 12h24" stroke="black"/>
</svg>`;

/**
 * The timer element starts empty. Its script registers a listener through onUpdateCountdown, so
 * openCountdown sends the first count after the page has loaded. Reading the bounding box forces a
 * layout while the element is hidden; without that read, the browser could merge hiding and
 * showing into no change at all.
 */
export const countdownPage = asUrl(`<!doctype html>
<title>VELDO countdown</title>
<style>
  html, body { margin: 0; height: 100%; overflow: hidden; background: transparent; }
  body { display: grid; place-items: center; }
  div {
    font: bold 120px sans-serif; color: black;
    text-shadow: -2px -2px white, 2px -2px white, -2px 2px white, 2px 2px white;
  }
</style>
<div role="timer"></div>
<script>
  const number = document.querySelector('div');
  onUpdateCountdown((count) => {
    // A transparent window may keep the previous digit unless its element is laid out anew.
    number.hidden = true;
    number.getBoundingClientRect();
    number.hidden = false;
    number.textContent = count;
  });
</script>`);

/**
 * The window is shown after its picture is decoded and placed. Pointer positions are clamped to
 * the page, and a drag may go in any direction: from 300,200 to 100,50 it gives x 100, y 50, width
 * 200, height 150. A side under 10 clears the selection and sends nothing. Results are relative to
 * the display, not the page: if the window starts 25 below the display's top, the corner is at y
 * -25, and a selection at y 50 is sent as 75. The canvas has physical pixels, so draw scales by
 * devicePixelRatio, and its reset drops the previous scale.
 */
export function overlayPage(displayId: number): string {
  return asUrl(`<!doctype html>
<title>VELDO region</title>
<style>
  html, body { margin: 0; height: 100%; overflow: hidden; background: black; user-select: none; }
  img, canvas { position: fixed; }
  canvas {
    inset: 0; width: 100vw; height: 100vh; touch-action: none;
    cursor: url("data:image/svg+xml,${encodeURIComponent(crosshair)}") 12 12, crosshair;
  }
</style>
<img alt="">
<canvas></canvas>
<script>
  const DISPLAY = ${displayId};
  const MIN_SIDE = 10;
  const picture = document.querySelector('img');
  const canvas = document.querySelector('canvas');
  const context = canvas.getContext('2d');
  let start;
  let current;
  let display;

  const pointOf = (event) => ({
    x: Math.min(innerWidth, Math.max(0, event.clientX)),
    y: Math.min(innerHeight, Math.max(0, event.clientY)),
  });
  const selectionTo = (end) => ({
    x: Math.round(Math.min(start.x, end.x)),
    y: Math.round(Math.min(start.y, end.y)),
    width: Math.round(Math.abs(start.x - end.x)),
    height: Math.round(Math.abs(start.y - end.y)),
  });

  function draw() {
    context.reset();
    context.fillStyle = 'rgb(0 0 0 / 30%)';
    context.fillRect(0, 0, canvas.width, canvas.height);
    if (!start) return;
    const { x, y, width, height } = selectionTo(current);
    context.scale(devicePixelRatio, devicePixelRatio);
    context.clearRect(x, y, width, height);
    context.strokeStyle = 'blue';
    context.lineWidth = 2;
    context.setLineDash([6, 4]);
    context.strokeRect(x, y, width, height);
  }
  /** The display's corner in the page: on macOS the window lies below the menu bar. */
  function cornerOfDisplay() {
    const isFullScreen = innerWidth >= display.width && innerHeight >= display.height;
    return isFullScreen ? { x: 0, y: 0 } : { x: display.x - screenX, y: display.y - screenY };
  }
  async function loadPicture() {
    const { value, failure } = await regionOverlay.getPicture(DISPLAY);
    if (failure !== undefined) throw new Error(failure);
    display = value.display;
    picture.src = URL.createObjectURL(new Blob([value.jpeg], { type: 'image/jpeg' }));
    await picture.decode();
    fitWindow();
    regionOverlay.show(DISPLAY);
    focus();
  }
  function fitWindow() {
    if (!display) return;
    const { x, y } = cornerOfDisplay();
    const { width, height } = display;
    Object.assign(picture.style, {
      left: x + 'px', top: y + 'px', width: width + 'px', height: height + 'px',
    });
    canvas.width = Math.round(innerWidth * devicePixelRatio);
    canvas.height = Math.round(innerHeight * devicePixelRatio);
    draw();
  }

  addEventListener('resize', fitWindow);
  addEventListener('pointerdown', (event) => {
    start = current = pointOf(event);
  });
  addEventListener('pointermove', (event) => {
    if (!start) return;
    current = pointOf(event);
    requestAnimationFrame(draw);
  });
  addEventListener('pointerup', (event) => {
    const rect = start && selectionTo(pointOf(event));
    start = undefined;
    if (!rect || rect.width < MIN_SIDE || rect.height < MIN_SIDE) return draw();
    const { x, y } = cornerOfDisplay();
    const onDisplay = { ...rect, x: rect.x - x, y: rect.y - y };
    regionOverlay.finish({ rect: onDisplay, displayId: DISPLAY });
  });
  addEventListener('keydown', (event) => {
    if (event.key === 'Escape') regionOverlay.finish({ cancelled: true });
  });
  loadPicture().catch(({ message }) => regionOverlay.finish({ failure: message }));
</script>`);
}
