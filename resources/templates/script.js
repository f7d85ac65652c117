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
  const name = Math.random().toString(36).slice(2);
  try {
    return localStorage.browser ??= name;
  } catch {
    return name;  // without cookies, each page has its own
  }
})();
// Fetched is no address with a log-in; the browser remembers it.
const withoutLogin = link => {
  const address = new URL(link);
  address.username = address.password = '';
  return address;
};
const addressOf = (picture, live) => {
  const address = withoutLogin(picture.dataset.address ??= picture.src);
  if (picture.closest('.stage, .wall')) choices.forEach((value, name) => address.searchParams.set(name, value));
  if (live) {
    address.searchParams.set('browser', browser);
    address.pathname = address.pathname.replace(/\.jpg$/, '.mjpg');
  }
  return address;
};

// The browser reads the address of a picture again when somebody saves it, perhaps minutes after opening
// its menu.
const saved = new Set;
for (const begin of ['contextmenu', 'pointerdown'])  // some phones only tell of the finger
  addEventListener(begin, event => saved.add(event.target.src));
const draw = (picture, address) => {
  if (!saved.has(picture.src)) URL.revokeObjectURL(picture.src);
  picture.src = address;
};
// The sign for a broken picture and its name would shine through behind the reason.
const clear = picture => draw(picture, 'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" width="320" height="240"/%3E');

// The old picture stays until the new one is there. The server says why its camera sends no new ones,
// or how old a rare picture is.
const show = async (picture, parts, noteOf) => {
  const silence = noteOf('X-Silence'), text = decodeURIComponent(silence ?? noteOf('X-Note') ?? '');
  const bytes = new Blob(parts, {type: 'image/jpeg'});
  if (!bytes.size) {
    clear(picture);
    tell(picture, text, true);
    throw 'no picture';
  }
  // Some browsers show a black picture while they decode. A new image each time would fill their memory.
  const next = picture.next ??= new Image;
  next.src = URL.createObjectURL(bytes);
  await next.decode().catch(error => {
    URL.revokeObjectURL(next.src);
    delete picture.next;  // once Firefox has refused a picture, it may refuse all later ones, too
    throw error;
  });
  draw(picture, next.src);
  tell(picture, text, !!silence);
};
const tell = (picture, silence, lost = silence !== '') => {
  picture.classList.toggle('lost', lost);
  picture.parentElement.dataset.silence = silence;
};

// On a slow line most pictures only wait for their turn, so it is the silence of the whole page that
// counts. Each of them then asks again.
const pictures = [...document.querySelectorAll('[data-fresh], [data-live]')], requests = new Set;
const noConnection = document.body.dataset.noConnection ?? '';
let heard = 0;
const hear = () => heard = performance.now();
document.addEventListener('visibilitychange', hear);
// Whoever comes back sees old pictures until the new ones are there.
let leftAt = Infinity;
document.addEventListener('visibilitychange', () => {
  if (document.hidden) leftAt = Date.now();
  else if (Date.now() - leftAt > 10000) pictures.forEach(picture => picture.classList.add('lost'));
});
setInterval(() => {
  if (!requests.size || performance.now() - heard < 10000) return;
  pictures.forEach(picture => tell(picture, noConnection));
  requests.forEach(request => request.abort());
}, 1000);

// When the log-in has changed, the page is loaded again, and the browser asks for the new one. For a
// request of this script it would ask, too, but its window would disappear with the request. So the
// server is told whose request it is, unless this browser sends the log-in only when asked.
const own = {headers: {'X-Script': '1'}};
let wasLetIn = false, isLeaving = false;
const ask = async (address, options) => {
  const reply = await fetch(address, {...options, ...own});
  if (reply.status !== 401) wasLetIn = true;
  else if (!wasLetIn) delete own.headers;
  else if (!isLeaving) {
    isLeaving = true;
    location.reload();
  }
  return reply;
};

// Gives the reply and a function for its next bytes to `take`.
const receive = async (address, ended, take) => {
  const request = new AbortController, giveUp = () => request.abort();
  // The first answer may have to wait for its turn.
  let timer = setTimeout(giveUp, 60000);
  const came = () => {
    hear();
    clearTimeout(timer);
    timer = setTimeout(giveUp, 30000);
  };
  if (!requests.size) hear();
  requests.add(request);
  ended?.addEventListener('abort', giveUp);
  try {
    const reply = await ask(address, {signal: request.signal, cache: 'no-store'});
    came();
    const reader = reply.body.getReader();
    return await take(reply, async () => {
      const {value} = await reader.read();
      came();
      return value;
    });
  } finally {
    clearTimeout(timer);
    requests.delete(request);
    ended?.removeEventListener('abort', giveUp);
    giveUp();
  }
};

const showNext = picture => receive(addressOf(picture), null, async (reply, next) => {
  if (!reply.ok) throw reply.status;
  const parts = [];
  for (let part; part = await next();) parts.push(part);
  await show(picture, parts, name => reply.headers.get(name));
});

// Each part of a stream has a head with the length of its picture, and with the time when it was sent.
// Ends when single pictures are better: false if the browser has too many streams already, true if a
// relay on the way collects more pictures than the line can carry.
const showStream = (picture, ended, provesGood) => receive(addressOf(picture, true), ended, async (reply, next) => {
  if (reply.status === 503) return false;
  if (!reply.ok) throw reply.status;
  const began = performance.now();
  let bytes = new Uint8Array, quickest = Infinity, lateSince = Infinity, now = 0;
  const readTo = async enough => {
    while (!enough()) {
      const value = await next();
      if (!value) throw 'ended';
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
    // In days the two clocks drift apart by seconds.
    quickest += (performance.now() - now) / 1000;
    now = performance.now();
    const delay = now - /X-Sent: (\d+)/.exec(head)[1];
    quickest = Math.min(quickest, delay);
    // After a short interruption the pictures soon catch up.
    lateSince = delay < quickest + 5000 ? Infinity : Math.min(lateSince, now);
    if (now - lateSince > 2000) return true;
    if (lateSince === Infinity && now - began > 30000) provesGood();
    const length = Number(/Content-Length: (\d+)/.exec(head)[1]);
    await readTo(() => bytes.length >= end + length);
    await show(picture, [bytes.subarray(end, end + length)], name => RegExp(name + ': (\\S*)').exec(head)?.[1]);
    bytes = bytes.slice(end + length);
  }
});

const keepShown = async picture => {
  const isLive = 'live' in picture.dataset;
  // Live pictures on a line that is too slow are seconds old before that shows, so they are tried again
  // ever less often, unless the user chooses others.
  let liveFrom = 0, pause = 30000, chosen = '';
  addressOf(picture);
  picture.onerror = () => clear(picture);
  if (picture.complete && !picture.naturalWidth) clear(picture);
  else if (!isLive) await wait(picture.dataset.fresh);
  for (;;) {
    await seen();
    if (chosen !== `${choices}`) [chosen, liveFrom, pause] = [`${choices}`, 0, 30000];
    const {signal} = streams, live = isLive && performance.now() >= liveFrom;
    try {
      if (live) {
        const isSlow = await showStream(picture, signal, () => pause = 30000);
        liveFrom = performance.now() + (isSlow ? pause : 30000);
        if (isSlow) pause = Math.min(2 * pause, 480000);
      } else {
        await showNext(picture);
        await wait(picture.dataset.fresh ?? 500);
      }
    } catch (error) {
      if (signal.aborted) continue;
      // A single picture comes with the reason, even when there is none.
      const trouble = live ? await showNext(picture).catch(error => error) : error;
      // A relay that cannot reach the server answers itself.
      if (trouble instanceof TypeError || trouble > 500) tell(picture, noConnection);
      else if (trouble) tell(picture, picture.parentElement.dataset.silence ?? '', true);
      await wait(2000);
    }
  }
};
pictures.forEach(keepShown);

// Small pictures stand beside each other even on a telephone, large ones only where there is room.
const arrange = size => {
  for (const wall of document.querySelectorAll('.wall'))
    wall.dataset.pictures = size < 0 || size <= 40 ? 'small' : size < 100 ? 'medium' : 'large';
};

// What is chosen for the pictures shows at once, and holds for the other kind of pictures, too.
for (const form of document.querySelectorAll('[data-view]')) {
  form.querySelector('button').hidden = true;
  arrange(form.size.value);
  form.onchange = () => {
    new FormData(form).forEach((value, name) => choices.set(name, value));
    arrange(form.size.value);
    endStreams();
    history.replaceState(null, '', '?' + choices);
    const pictures = form.querySelector('a.button');
    if (!pictures) return;
    const address = new URL(pictures.href);
    for (const name of ['quality', 'size']) address.searchParams.set(name, choices.get(name));
    pictures.href = address;
  };
}

// The page may be open for hours. What it says about motion detection and recordings must still be true,
// and so must the names of the cameras.
const namesOn = page => [...page.querySelectorAll('[data-fresh], [data-live]')].map(picture => picture.alt).join('\n');
// As the server wrote them: the browser may have translated the page since.
const names = namesOn(document), written = {};
for (const part of ['nav', '.troubles']) written[part] = document.querySelector(part)?.innerHTML;
const renew = page => {
  // Others may answer, too, such as a relay or a hotel's network.
  if (!page.querySelector('[data-no-connection]')) return;
  if (namesOn(page) !== names) return location.reload();
  for (const part in written) {
    const news = page.querySelector(part), text = news?.innerHTML;
    if (!news || text === written[part]) continue;
    written[part] = text;
    document.querySelector(part)?.replaceWith(news);
  }
};
// Right after a telephone was unlocked, its connection may lose the first requests.
let isAsking = false;
const askForNews = async () => {
  if (isAsking) return;
  isAsking = true;
  const address = withoutLogin(location);
  for (let patience = 2000; !document.hidden; patience = Math.min(2 * patience, 30000)) {
    const request = new AbortController;
    // Without its header, the browser may be asking for the login.
    const timer = own.headers && setTimeout(() => request.abort(), patience);
    const text = await ask(address, {signal: request.signal}).then(reply => reply.text()).catch(() => null);
    clearTimeout(timer);
    if (text !== null) {
      renew(new DOMParser().parseFromString(text, 'text/html'));
      break;
    }
    await wait(2000);
  }
  isAsking = false;
};
setInterval(askForNews, 60000);
// Pictures tell early whether this browser sends its login unasked. Without any, the page asks itself.
if (!pictures.length) askForNews();
document.addEventListener('visibilitychange', askForNews);

// A switch is used with the space bar.
addEventListener('keydown', event => {
  if (event.key !== ' ' || !event.target.matches('[role=switch]')) return;
  event.preventDefault();
  event.target.click();
});
