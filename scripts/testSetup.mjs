/** Some parts load their code when a test first shows them, and a busy machine takes more than the usual second. */
if (typeof document !== 'undefined') {
  const { configure } = await import('@testing-library/dom');
  configure({ asyncUtilTimeout: 10_000 });
}
