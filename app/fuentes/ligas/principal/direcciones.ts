// Una dirección que escribió el asistente: pudo pedírsela un documento de un cliente, y llevarse una cifra.
//
//   https://www.sat.gob.mx/x                    oficial: se abre
//   https://x-my.sharepoint.com/personal/ana/…  del OneDrive de esta auditoría: se abre
//   https://sitio.mx/Acta.pdf?saldo=960000      dice su sitio, y se pregunta antes

/** Sólo el gobierno puede tener una que acabe así; el Banco de México y el INEGI tienen la suya. */
const OFICIALES = ['gob.mx', 'banxico.org.mx', 'inegi.org.mx'];

const leida = (direccion: string): URL | null =>
  URL.canParse(direccion) ? new URL(direccion) : null;

export const sitioDe = (direccion: string): string =>
  leida(direccion)?.hostname.replace(/^www\./, '') ?? direccion;

export function esOficial(direccion: string): boolean {
  const url = leida(direccion);
  return (
    url?.protocol === 'https:' &&
    !url.port &&
    OFICIALES.some(una => url.hostname === una || url.hostname.endsWith(`.${una}`))
  );
}

/** De quién es en OneDrive: «https://x-my.sharepoint.com/personal/ana_x_mx», o el sitio de un equipo. */
export function suOneDrive(direccion: unknown): string | null {
  const url = typeof direccion === 'string' ? leida(direccion) : null;
  if (
    url?.protocol !== 'https:' ||
    url.port ||
    !/\.sharepoint\.(?:com|us|cn|de)$/.test(url.hostname)
  )
    return null;
  // Lo compartido dice antes de qué tipo es: «/:x:/g/personal/ana_x_mx/…».
  const [, de] = /^(?:\/:\w:\/\w)?(\/(?:personal|sites|teams)\/[^/]+)\//i.exec(url.pathname) ?? [];
  return de ? `https://${url.hostname}${de}`.toLowerCase() : null;
}
