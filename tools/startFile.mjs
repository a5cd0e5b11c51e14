// Our own code that every page needs comes as one file. Left to itself, the bundler makes one for every set of pages that
// share a module: some thirty, most of them smaller than the request for them, and on a slow line each adds to the wait.

/** For the bundler's `codeSplitting`. The libraries stay in files of their own: their parts depend on each other's order. */
export function startFile(entry) {
  let start;
  return {
    includeDependenciesRecursively: false,
    groups: [
      {
        debugName: 'start',
        name(id, modules) {
          start ??= allImportsOf(entry, modules);
          return start.has(id) && !id.includes('/node_modules/') ? 'start' : null;
        },
      },
    ],
  };
}

function allImportsOf(entry, modules) {
  const found = new Set([entry]);
  // A set goes on with what is added on the way.
  for (const id of found)
    for (const imported of modules.getModuleInfo(id)?.importedIds ?? []) found.add(imported);
  found.delete(entry);
  return found;
}
