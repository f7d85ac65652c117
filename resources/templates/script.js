// Pictures come one by one (data-fresh: the pause between them in milliseconds) or as a stream
// (data-live). A page that nobody sees fetches nothing. A picture that doesn't change any more is
// dimmed, and is asked for until it does.
const wait = ms => new Promise(done => setTimeout(done, ms));
const seen = async () => {
  while (document.hidden) await new Promise(done => document.addEventListener('visibilitychange', done, {once: true}));
};
let streams = new AbortController;
const endStreams = () => {
  streams.abort();
  streams = new AbortController;
};
document.addEventListener('visibilitychange', () => document.hidden && endStreams());

const choices = new URLSearchParams;
// All pages of a browser share the few connections that it opens: the server counts its streams.
const browser = (() => {
  try {
    return localStorage.browser ??= Math.random().toString(36).slice(2);
  } catch {
    return '';
  }
})();
const addressOf = (picture, live) => {
  const address = new URL(picture.dataset.address ??= picture.src);
  // Fetched is no address with a log-in; the browser remembers it.
  address.username = address.password = '';
  if (picture.closest('.stage, .wall')) choices.forEach((value, name) => address.searchParams.set(name, value));
  if (live) address.searchParams.set('browser', browser);
  else address.pathname = address.pathname.replace(/\.mjpg$/, '.jpg');
  return address;
};

// The old picture stays until the new one is there. The server says when its camera is silent.
const show = async (picture, bytes, silence) => {
  if (!bytes.byteLength) {
    tell(picture, decodeURIComponent(silence ?? ''), true);
    throw 'no picture';
  }
  const address = URL.createObjectURL(new Blob([bytes], {type: 'image/jpeg'}));
  picture.src = address;
  await picture.decode().finally(() => URL.revokeObjectURL(address));
  tell(picture, decodeURIComponent(silence ?? ''));
};
const tell = (picture, silence, lost = silence !== '') => {
  picture.classList.toggle('lost', lost);
  picture.parentElement.dataset.silence = silence;
};
const showNext = async picture => {
  const reply = await fetch(addressOf(picture), {signal: AbortSignal.timeout(20000), cache: 'no-store'});
  if (!reply.ok) throw reply.status;
  await show(picture, await reply.arrayBuffer(), reply.headers.get('X-Silence'));
};

// Each part of a stream has a head with the length of its picture. False: the browser has too many
// streams already.
const showStream = async (picture, ended) => {
  const address = addressOf(picture, true), silent = new AbortController;
  const patience = 8000 + Number(address.searchParams.get('interval'));
  const giveUp = () => silent.abort();
  ended.addEventListener('abort', giveUp);
  let timer = setTimeout(giveUp, patience);
  try {
    const reply = await fetch(address, {signal: silent.signal, cache: 'no-store'});
    if (reply.status === 503) return false;
    if (!reply.ok) throw reply.status;
    const reader = reply.body.getReader();
    let bytes = new Uint8Array;
    const readTo = async enough => {
      while (!enough()) {
        const {value, done} = await reader.read();
        if (done) throw 'ended';
        clearTimeout(timer);
        timer = setTimeout(giveUp, patience);
        const longer = new Uint8Array(bytes.length + value.length);
        longer.set(bytes);
        longer.set(value, bytes.length);
        bytes = longer;
      }
    };
    for (;;) {
      let head, end;
      await readTo(() => {
        head = new TextDecoder('latin1').decode(bytes.subarray(0, 2000));
        end = head.indexOf('\r\n\r\n') + 4;
        return end > 3;
      });
      head = head.slice(0, end);
      const length = Number(/Content-Length: (\d+)/.exec(head)[1]);
      await readTo(() => bytes.length >= end + length);
      await show(picture, bytes.subarray(end, end + length), /X-Silence: (\S*)/.exec(head)?.[1]);
      bytes = bytes.slice(end + length);
    }
  } finally {
    clearTimeout(timer);
    ended.removeEventListener('abort', giveUp);
    silent.abort();
  }
};

const keepShown = async picture => {
  let live = 'live' in picture.dataset;
  addressOf(picture);
  if (live) picture.removeAttribute('src');
  else await wait(picture.dataset.fresh);
  for (;;) {
    await seen();
    const {signal} = streams;
    try {
      if (live) live = await showStream(picture, signal);
      else {
        await showNext(picture);
        await wait(picture.dataset.fresh ?? 500);
      }
    } catch {
      if (signal.aborted) continue;
      // A single picture comes with the reason, even when there is none.
      const isShown = live && await showNext(picture).then(() => true, () => false);
      if (!isShown) tell(picture, picture.parentElement.dataset.silence ?? '', true);
      await wait(2000);
    }
  }
};
document.querySelectorAll('[data-fresh], [data-live]').forEach(keepShown);

// What is chosen for the pictures shows at once, and holds for the other kind of pictures, too.
for (const form of document.querySelectorAll('[data-view]')) {
  form.querySelector('button').hidden = true;
  form.onchange = () => {
    new FormData(form).forEach((value, name) => choices.set(name, value));
    endStreams();
    history.replaceState(null, '', '?' + choices);
    const pictures = form.querySelector('a.button');
    if (!pictures) return;
    const address = new URL(pictures.href);
    for (const name of ['quality', 'size']) address.searchParams.set(name, choices.get(name));
    pictures.href = address;
  };
}

// A switch is used with the space bar.
document.querySelector('[role=switch]')?.addEventListener('keydown', event => {
  if (event.key !== ' ') return;
  event.preventDefault();
  event.target.click();
});
