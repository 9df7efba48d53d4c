/** Hands out the service that `create` makes. */
export type Services<App> = <Service>(create: (app: App) => Service) => Service;

/** Makes a service when it is first asked for, and once. */
export function services<App>(app: () => App): Services<App> {
  const made = new Map<unknown, unknown>();
  return <Service>(create: (app: App) => Service): Service => {
    if (!made.has(create)) made.set(create, create(app()));
    return made.get(create) as Service;
  };
}
