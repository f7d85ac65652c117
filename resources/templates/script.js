// Single pictures (data-fresh: the pause in milliseconds) are fetched anew as soon as the last one
// is there, live ones (data-live) when they broke off. A page that nobody sees fetches nothing.
const wait = ms => new Promise(done => setTimeout(done, ms));
const seen = async () => {
  while (document.hidden) await new Promise(done => document.addEventListener('visibilitychange', done, {once: true}));
};
const load = (picture, parameters) => {
  const address = new URL(picture.src);
  for (const [name, value] of parameters) address.searchParams.set(name, value);
  picture.src = address;
};
const loadAgain = async (picture, pause) => {
  await wait(pause);
  await seen();
  load(picture, [['t', Date.now()]]);
};
for (const picture of document.querySelectorAll('[data-fresh], [data-live]')) {
  const arrived = () => {
    picture.classList.remove('lost');
    if (picture.dataset.fresh) loadAgain(picture, picture.dataset.fresh);
  };
  const failed = () => {
    picture.classList.add('lost');
    loadAgain(picture, 3000);
  };
  picture.onload = arrived;
  picture.onerror = failed;
  if (picture.complete) picture.naturalWidth ? arrived() : failed();
}

// What is chosen for the pictures shows at once.
for (const form of document.querySelectorAll('[data-view]')) {
  form.querySelector('button').hidden = true;
  form.onchange = () => {
    const choices = new URLSearchParams(new FormData(form));
    document.querySelectorAll('.stage img, .wall img').forEach(picture => load(picture, choices));
    history.replaceState(null, '', '?' + choices);
  };
}
