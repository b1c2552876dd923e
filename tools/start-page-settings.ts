const HOST = /^\.?[\w-]+(\.[\w-]+)*$/;

/** The settings of a build, each with the form that its value must have. */
const FORMS: Record<string, RegExp> = {
  DERIRI_API_ORIGIN: /^https?:\/\/[\w.-]+(:\d+)?$/,
  DERIRI_SOCKET_HOST: HOST,
  DERIRI_COOKIE_DOMAIN: HOST,
};

/**
 * Writes the service's addresses into the start page, in place of `{{NAME}}`. One that isn't set stays empty, which
 * means the server that the page came from. A value of the wrong form stops the build.
 */
export function fillSettings(page: string, settings: Record<string, string | undefined>): string {
  return page.replace(/\{\{(\w+)\}\}/g, (_, name: string) => {
    const value = settings[name] ?? '';
    if (value && !FORMS[name]?.test(value)) throw new Error(`${name} can't be "${value}"`);
    return value;
  });
}
