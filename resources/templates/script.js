// Single pictures (data-fresh: the pause in milliseconds) are fetched again and again, live ones
// (data-live) when they broke off. A page that nobody sees fetches nothing.
const wait = ms => new Promise(done => setTimeout(done, ms));
const seen = async () => {
  while (document.hidden) await new Promise(done => document.addEventListener('visibilitychange', done, {once: true}));
};
const choices = new URLSearchParams;
const newAddress = picture => {
  const address = new URL(picture.src);
  if (picture.closest('.stage, .wall')) choices.forEach((value, name) => address.searchParams.set(name, value));
  address.searchParams.set('t', Date.now());
  return address;
};
// The old picture stays until the new one is there.
const keepFresh = async picture => {
  for (;;) {
    await wait(picture.dataset.fresh);
    await seen();
    const next = picture.cloneNode();
    next.src = newAddress(picture);
    next.classList.remove('lost');
    if (await next.decode().then(() => true, () => false)) {
      picture.replaceWith(next);
      picture = next;
    } else {
      picture.classList.add('lost');
      await wait(3000);
    }
  }
};
const keepLive = picture => {
  picture.onload = () => picture.classList.remove('lost');
  picture.onerror = async () => {
    picture.classList.add('lost');
    await wait(3000);
    await seen();
    picture.src = newAddress(picture);
  };
};
document.querySelectorAll('[data-fresh]').forEach(keepFresh);
document.querySelectorAll('[data-live]').forEach(keepLive);

// What is chosen for the pictures shows at once.
for (const form of document.querySelectorAll('[data-view]')) {
  form.querySelector('button').hidden = true;
  form.onchange = () => {
    new FormData(form).forEach((value, name) => choices.set(name, value));
    document.querySelectorAll('[data-live]').forEach(picture => picture.src = newAddress(picture));
    history.replaceState(null, '', '?' + choices);
  };
}
