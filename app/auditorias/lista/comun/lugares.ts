// Dónde está una carpeta, en las palabras con que la persona la conoce: nunca su ruta.

/** Las de la casa de la persona, como las nombra su compu en español. */
const DE_INICIO: Readonly<Record<string, string>> = {
  Downloads: 'Descargas',
  Desktop: 'Escritorio',
  Documents: 'Documentos',
  Pictures: 'Imágenes',
  Movies: 'Películas',
  Music: 'Música',
  Videos: 'Videos',
};
/** Las que la Mac cuida: pregunta antes de dejar entrar a una aplicación. */
const CUIDADAS = ['Downloads', 'Desktop', 'Documents'];

const partesDe = (ruta: string) => ruta.split(/[\\/]/).filter(Boolean);

/** Lo que sigue de la casa de la persona; null si la ruta no está en ella. */
function enSuCasa(partes: readonly string[]): string[] | null {
  const casa = /^[a-z]:$/i.test(partes[0] ?? '') ? 1 : 0;
  return partes[casa] === 'Users' && partes.length > casa + 1 ? partes.slice(casa + 2) : null;
}

const deServicio = (servicio: string) => {
  if (servicio.startsWith('OneDrive')) return 'OneDrive';
  return servicio.startsWith('GoogleDrive') ? 'Google Drive' : servicio.split('-')[0]!;
};

function enPalabras(partes: readonly string[]): string[] {
  const enRed = /^wsl/i.test(partes[0] ?? '') ? 2 : 0;
  if (partes[enRed] === 'home' && partes.length > enRed + 1)
    return ['Linux', ...partes.slice(enRed + 2)];
  const suyas = enSuCasa(partes);
  if (!suyas) return [...partes];
  const [primera = '', segunda, tercera, ...resto] = suyas;
  if (primera === 'Library' && segunda === 'CloudStorage' && tercera)
    return [deServicio(tercera), ...resto];
  if (primera === 'Library' && segunda === 'Mobile Documents' && tercera === 'com~apple~CloudDocs')
    return ['iCloud Drive', ...resto];
  if (/^OneDrive\b/.test(primera)) return ['OneDrive', ...suyas.slice(1)];
  if (Object.hasOwn(DE_INICIO, primera)) return ['Inicio', DE_INICIO[primera]!, ...suyas.slice(1)];
  return ['Inicio', ...suyas];
}

/** Su nombre y en qué lugar está: «ACME», en «OneDrive › Clientes». `completa` no acorta el lugar. */
export function amigable(
  ruta: string,
  { completa = false } = {},
): { nombre: string; lugar: string } {
  const partes = enPalabras(partesDe(ruta));
  const nombre = partes.pop() ?? '';
  const corto = completa || partes.length <= 4;
  return {
    nombre,
    lugar: (corto ? partes : [partes[0], '…', ...partes.slice(-2)]).join(' › '),
  };
}

/** En la Mac, cómo se llama la carpeta por la que va a preguntar antes de dejar entrar a esta. */
export function protegidaEnLaMac(ruta: string): string | null {
  const primera = enSuCasa(partesDe(ruta))?.[0] ?? '';
  return CUIDADAS.includes(primera) ? DE_INICIO[primera]! : null;
}
