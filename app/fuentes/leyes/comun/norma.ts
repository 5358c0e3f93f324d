// A dónde lleva una cita: la dirección se arma sólo de lo que ella dice.
const NIA =
  /\bNIA\s+(\d{3})(?!\d)(?:\s*(\(?)\s*(revisada|revised)(?:\s+(?:en\s+)?(\d{4}))?\s*\)?)?(?:\s*[,(]?\s*(?:p[áa]rr(?:afos?|s?\.)|apartados?|¶+)\s*(A?\d+))?/i;
const NIF = /\bNIF\s+([A-E]-\d+)/i;
const SOLO_NIF = /\bNIF\b/i;

const EDICION_ISA = 'https://standards.xrb.govt.nz/standards-navigator/';
const ES_DE_ISA =
  /^https:\/\/standards\.xrb\.govt\.nz\/standards-navigator\/isa-nz-\d{3}(?:-revised(?:-\d{4})?)?\/(?:#A?\d+)?$/;
/** De las que se revisaron, el nombre de su página vigente: se citan con «Revisada», sin su año o sin nada. */
const VIGENTES: Readonly<Record<string, string>> = {
  ...Object.fromEntries(
    [220, 250, 260, 540, 570, 700, 705, 706, 720].map(numero => [numero, `${numero}-revised`]),
  ),
  315: '315-revised-2019',
  600: '600',
  610: '610-revised-2013',
};
const ES_DE_LEYES = /^https:\/\/(?:www\.)?diputados\.gob\.mx\/LeyesBiblio\/[^\s\\]+$/;

/** De cada abreviatura, su lugar en el índice de la biblioteca. */
const LEYES: Readonly<Record<string, string>> = {
  ...Object.fromEntries(
    [
      'LISR',
      'LIVA',
      'LIEPS',
      'CFF',
      'LFD',
      'LSS',
      'LFT',
      'CCF',
      'LFPIORPI',
      'LFPCA',
      'LGSM',
      'LINFONAVIT',
    ].map(ley => [ley, `leyes/${ley.toLowerCase()}`]),
  ),
  ...Object.fromEntries(
    ['RLISR', 'RLIVA', 'RCFF', 'RLFPIORPI'].map(uno => [uno, `reglamentos/${uno.toLowerCase()}`]),
  ),
};
const NOMBRES = [
  ['código fiscal de la federación', 'CFF'],
  ['ley del impuesto sobre la renta', 'LISR'],
  ['ley del impuesto al valor agregado', 'LIVA'],
  ['ley del seguro social', 'LSS'],
  ['ley federal del trabajo', 'LFT'],
  ['ley general de sociedades mercantiles', 'LGSM'],
] as const;

const ARTICULO = String.raw`[Aa](?:rt[íi]culos?|rts?\.)\s+`;
const POR_ABREVIATURA = new RegExp(
  String.raw`\b(${Object.keys(LEYES).join('|')})(?![\wÁÉÍÓÚÑáéíóúñ])(?:,?\s+${ARTICULO}(\d+(?:-?[A-Z](?![A-Za-z]))?(?:\s+[Bb]is\b)?))?`,
);
const POR_NOMBRE = new RegExp(String.raw`${ARTICULO}(\d+(?:-?[a-z](?![a-z]))?)`, 'i');

/** «Reglamento de la» o «Reglamento del», justo antes de una ley: lo citado es el reglamento. */
const DE_REGLAMENTO = /\breglamento\s+de(?:l|\s+la)?\s+$/i;

export interface Citada {
  nombre: string;
  url: string;
}

/** La página de una NIA, en su párrafo. */
export function paginaNia(cita: string): Citada | null {
  const [, numero, , revisada, ano, parrafo] = NIA.exec(cita) ?? [];
  if (!numero) return null;
  const citada = [numero, revisada && 'revised', ano].filter(Boolean).join('-');
  const pagina = `isa-nz-${VIGENTES[numero] ?? citada}`;
  const ancla = parrafo?.toUpperCase();
  const url = `${EDICION_ISA}${pagina}/${ancla ? `#${ancla}` : ''}`;
  const suyo = revisada ? ` (Revisada${ano ? ` ${ano}` : ''})` : '';
  return ES_DE_ISA.test(url)
    ? { nombre: `NIA ${numero}${suyo}${ancla ? `, párrafo ${ancla}` : ''}`, url }
    : null;
}

/** La ley que se cita: cómo se nombra y su lugar en el índice de la biblioteca. */
export function leyCitada(cita: string): { nombre: string; clave: string } | null {
  const conAbreviatura = POR_ABREVIATURA.exec(cita);
  const [, abreviatura, suyo] = conAbreviatura ?? [];
  const enMinusculas = cita.toLowerCase();
  const [nombre, porNombre] = NOMBRES.find(([uno]) => enMinusculas.includes(uno)) ?? [];
  const donde = conAbreviatura?.index ?? (nombre ? enMinusculas.indexOf(nombre) : 0);
  const deReglamento = DE_REGLAMENTO.test(cita.slice(0, donde));
  const ley = (deReglamento ? 'R' : '') + (abreviatura ?? porNombre ?? '');
  if (!Object.hasOwn(LEYES, ley)) return null;
  const articulo = abreviatura ? suyo : POR_NOMBRE.exec(cita)?.[1];
  return { nombre: `${ley}${articulo ? `, artículo ${articulo}` : ''}`, clave: LEYES[ley]! };
}

/** `urlDe` contesta lo que dice el índice de la biblioteca de esa ley. */
export function paginaLey(cita: string, urlDe: (clave: string) => unknown): Citada | null {
  const ley = leyCitada(cita);
  const url = ley && urlDe(ley.clave);
  return typeof url === 'string' && ES_DE_LEYES.test(url) ? { nombre: ley!.nombre, url } : null;
}

export const nifDe = (cita: string): string | null => {
  const [, cual] = NIF.exec(cita) ?? [];
  return cual ? `NIF ${cual.toUpperCase()}` : null;
};

export const hablaDeNif = (cita: string): boolean => SOLO_NIF.test(cita);
