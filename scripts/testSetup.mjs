if (typeof document !== 'undefined') {
  // Some parts load their code when a test first shows them, and a busy machine takes more than the usual second.
  const { configure } = await import('@testing-library/dom');
  configure({ asyncUtilTimeout: 10_000 });

  // Nothing is laid out in the tests: what isn't hidden has a size all the same.
  for (const side of ['offsetWidth', 'offsetHeight'])
    Object.defineProperty(HTMLElement.prototype, side, {
      configurable: true,
      get() {
        return this.hidden ? 0 : 10;
      },
    });

  // The tests' forms forget the name that a Blob is given.
  const { append } = FormData.prototype;
  FormData.prototype.append = function (key, value, name) {
    const isNamed = name !== undefined && value instanceof Blob;
    append.call(this, key, isNamed ? new File([value], name, { type: value.type }) : value);
  };
}
