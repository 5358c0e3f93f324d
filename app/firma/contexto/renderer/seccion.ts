// «El giro de la empresa»: qué esperar de una empresa como ésta, contra su sector y por lo que el despacho suele encontrar.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, negritas, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { TonoDeCuenta } from '../../../cimientos/piezas/renderer/pliegues/cuenta.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { renglonContexto } from '../../piezas/renderer/renglon.ts';
import type { Aprendido, Encontrado } from '../comun/aprendido.ts';
import type { Indicador, Renglon, Sector, Tono } from '../comun/sector.ts';
import {
  alCambiarTamano,
  deQuien,
  filaTamano,
  laPregunta,
  type Pregunta,
  pintarTamano,
  ponerseAlDia,
} from './tamano.ts';

const DONDE = 'El giro de la empresa';
/** Los indicadores y la pregunta del tamaño quedan a la vista. */
const SIETE = 7;
const SIN_SECTOR = ['sin_tabla', 'sin_sector'];

interface Tarjeta {
  titulo: string;
  chip?: string;
  tono?: Tono;
  renglones: readonly Renglon[];
  nota?: string;
  boton?: HTMLElement;
}

export const filaContexto = (una: Tarjeta): HTMLElement =>
  con(
    nodo('div', 'fila-lista fila-papel'),
    con(
      nodo('div', 'textos'),
      renglonTitulo(
        nodo('span', 'nombre-papel', una.titulo),
        una.chip && pastillas([{ texto: una.chip, tono: una.tono ?? '' }]),
      ),
      ...una.renglones.map(renglonContexto),
      una.nota && nodo('p', 'detalle-trabaja', una.nota),
    ),
    una.boton && con(nodo('div', 'bloque-botones'), una.boton),
  );

const sinGiro = (): HTMLElement =>
  filaContexto({
    titulo: 'Su giro',
    chip: 'Sin giro',
    tono: 'espera',
    renglones: [
      [
        'Qué falta',
        'El código de su actividad principal en el catálogo del INEGI. El asistente lo toma de la constancia de situación fiscal; si ya sabes cuál es, platícalo.',
      ],
    ],
    boton: botonPlaticar(
      DONDE,
      'Su giro',
      'sin giro todavía: tomarlo de la constancia de situación fiscal',
    ),
  });

/** Un párrafo con su etiqueta; vacío no se ve. */
function ponerParrafo(id: string, etiqueta: string, texto: Quiza<string>): void {
  const parrafo = $(id)!;
  ponerOculto(parrafo, !texto);
  if (texto && parrafo.textContent !== `${etiqueta} ${texto}`)
    parrafo.replaceChildren(negritas(etiqueta), ` ${texto}`);
}

function giroEnPalabras({ giro }: Sector): string {
  if (!giro) return '';
  const { codigo, nombre, fuente } = giro;
  return `${codigo} · ${nombre || 'sin nombre'}${fuente && ` (de ${fuente})`}.`;
}

type Fila = { pregunta: Pregunta } | { sinGiro: true } | Indicador;

const como = () => ({
  clave: (una: Fila) =>
    'pregunta' in una ? '-tamano' : 'sinGiro' in una ? '-sin-giro' : una.clave,
  fila: (una: Fila) =>
    'pregunta' in una
      ? filaTamano(una.pregunta)
      : 'sinGiro' in una
        ? sinGiro()
        : filaContexto({ ...una, titulo: una.nombre }),
  con: Boolean(soloVer),
});

function pintarSector(sector: Sector): void {
  const { estado, texto, tamano, cifrasDe, fuente } = sector;
  const faltaGiro = estado === 'sin_giro' && !soloVer;
  ponerParrafo('#contexto-giro', 'Su giro:', giroEnPalabras(sector));
  pintarTamano(tamano);
  const deDonde =
    estado === 'listo' && cifrasDe ? ` Las cifras de la empresa, de “${cifrasDe}”.` : '';
  ponerOculto($('#contexto-sector-nota')!, faltaGiro);
  ponerTexto($('#contexto-sector-nota')!, `${texto}${deDonde}`);

  const pregunta = laPregunta(tamano);
  const filas: Fila[] = [
    ...(pregunta ? [{ pregunta }] : []),
    ...sector.filas,
    ...(faltaGiro ? [{ sinGiro: true as const }] : []),
  ];
  ponerLista($('#contexto-sector-filas')!, filas, como(), 'contexto-sector', SIETE);
  ponerParrafo('#contexto-sector-fuente', 'Fuente:', filas.length > 0 && fuente);

  const platicar = soloVer || estado === 'sin_giro' ? [] : [texto];
  ponerOculto($('#contexto-sector-botones')!, platicar.length === 0);
  ponerFilas($('#contexto-sector-botones')!, platicar, {
    clave: () => 'platicar',
    fila: suyo => botonPlaticar(DONDE, 'Contra su sector', suyo),
  });
}

function pintarAprendido({ texto, filas }: Aprendido): void {
  ponerTexto($('#contexto-aprendido-nota')!, texto);
  const suyas = {
    clave: ({ titulo }: Encontrado) => titulo,
    fila: ({ rubro, ...una }: Encontrado) =>
      filaContexto({ ...una, renglones: [['Rubro', rubro]] }),
  };
  ponerLista($('#contexto-aprendido-filas')!, filas, suyas, 'contexto-aprendido');
}

/** Lo que se lee junto al nombre de la sección, y su color. */
function cuentaDe(sector: Sector | null, codigo: string): [string, TonoDeCuenta?] {
  if (!sector) return [codigo || 'Sin giro'];
  const { estado, fuera, filas } = sector;
  if (estado === 'sin_giro') return ['Sin giro', 'warn'];
  if (estado !== 'listo') return ['Faltan sus cifras', 'warn'];
  if (fuera) return [`${fuera} fuera de lo típico`, 'warn'];
  // Sin un rango con qué compararla, no está en lo típico.
  return filas.some(({ tono }) => tono === 'listo') ? ['En lo típico', 'ok'] : ['Sólo lo del país'];
}

let ultimo: Pick<VisorRecord, 'contexto'> | null = null;

export function pintarContexto(registro: Pick<VisorRecord, 'contexto'>): void {
  ultimo = registro;
  const { sector: suyo, aprendido: loAprendido } = registro.contexto ?? {};
  const sector = suyo && !SIN_SECTOR.includes(suyo.estado) ? suyo : null;
  const aprendido =
    loAprendido?.estado === 'listo' && loAprendido.filas.length > 0 ? loAprendido : null;
  ponerseAlDia(deQuien(suyo?.giro?.codigo ?? ''), sector?.tamano ?? null);
  pintarSeccion('#lista-contexto', Boolean(sector ?? aprendido), () => {
    ponerOculto($('#contexto-sector')!, !sector);
    ponerOculto($('#contexto-aprendido')!, !aprendido);
    if (sector) pintarSector(sector);
    else pintarTamano(null);
    // Sin los datos del INEGI no se promete compararla con su sector, y su giro se dice con lo que se suele encontrar en él.
    const contra = sector ? 'contra su sector y ' : '';
    ponerTexto(
      $('#contexto-nota')!,
      `Qué esperar de una empresa como ésta: ${contra}lo que tu despacho suele encontrar en su giro.`,
    );
    for (const uno of document.querySelectorAll<HTMLElement>('.contexto-del-sector'))
      ponerOculto(uno, !sector);
    ponerParrafo('#contexto-aprendido-giro', 'Su giro:', !sector && suyo && giroEnPalabras(suyo));
    if (aprendido) pintarAprendido(aprendido);
  });
  ponerCuenta($('#cuenta-contexto'), ...cuentaDe(sector, suyo?.giro?.codigo ?? ''));
}

alCambiarTamano(() => {
  if (ultimo) pintarContexto(ultimo);
});

export const pintores: readonly Pintor[] = [{ de: ['contexto', 'fechas'], pintar: pintarContexto }];
