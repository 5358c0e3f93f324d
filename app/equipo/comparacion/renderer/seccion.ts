// «Contra el equipo»: cómo va cada papel de Varemo contra el que hizo una persona. Su resumen está arriba, en «Avance».
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  botonesJuntos,
  iconoEn,
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { ComparisonRow, ContraEquipo } from '../comun/panel.ts';
import { archivosDelEquipo, comoVa, detalleAqui } from './archivos.ts';
import { abrirContra, iniciarHojaContra } from './hoja.ts';

const SECCION = '#lista-equipo';

function frase({ texto, sinComparar, deOtra, deVarias }: ContraEquipo): string {
  const donde = deOtra
    ? ` Lo comparó ${deOtra.compuDe}: cada comparación completa, con sus páginas, se ve ahí.`
    : deVarias
      ? ' Junta lo que comparó cada compu de la auditoría: la comparación completa de cada papel se ve en la compu que la hizo.'
      : '';
  const ninguno = yaCerrada() ? 'Ningún papel se comparó con el del equipo.' : sinComparar;
  return texto ? `${texto}.${donde}` : ninguno;
}

function botonDe(suyo: ComparisonRow): HTMLElement {
  const { id, papel, chip, deOtra } = suyo;
  if (deOtra)
    return botonPlaticar(
      'Varemo contra el equipo',
      papel,
      `${chip}; ${detalleAqui(suyo)}; lo comparó ${deOtra.compuDe}`,
    );
  const ver = boton('boton-vidrio ver', 'Ver', () => abrirContra(id, ver));
  ver.ariaLabel = `Ver “${papel}” contra el del equipo`;
  return ver;
}

const fila = (papel: ComparisonRow): HTMLElement =>
  con(
    nodo('div', 'fila-lista fila-papel'),
    renglonTitulo(
      nodo('p', 'nombre-papel tal-cual', papel.papel),
      pastillas([comoVa({ ...papel, texto: papel.chip })]),
    ),
    nodo(
      'p',
      'rubro-papel',
      `${nombreDeRubro(papel.rubro)}${papel.donde ? ` · en ${papel.donde}` : ''}`,
    ),
    nodo('p', 'nota-papel', detalleAqui(papel)),
    ...archivosDelEquipo(papel.archivos),
    botonesJuntos('bloque-botones', botonDe(papel)),
  );

const ESPERAN = { tono: '', texto: 'esperan al del equipo', alCierre: 'sin comparar' } as const;

/** En la tarjeta «Avance», con sus pastillas; al picarlo lleva a la sección. */
function pintarResumen({ texto, pastillas: suyas }: ContraEquipo): void {
  const suyo = $('#avance-equipo')!;
  const dichas = (suyas.length > 0 ? suyas : [ESPERAN]).map(comoVa);
  suyo.ariaLabel = texto ?? 'Contra el equipo';
  ponerFilas(suyo, [dichas], {
    clave: () => 'resumen',
    fila: () => {
      const etiqueta = iconoEn(nodo('span', 'etiqueta', 'Contra el equipo'), 'lado');
      return con(nodo('span', 'avance-contra-dice'), etiqueta, pastillas(dichas));
    },
  });
}

const tonoDe = ({ resumen: { porRevisar, enDuda, comparados } }: ContraEquipo) =>
  porRevisar + enDuda > 0 ? 'warn' : comparados > 0 ? 'ok' : '';

/** A quien trabaja por su cuenta no se le dice que falta el del equipo: sólo lo que sí se puede comparar. */
const hayQueDecir = ({ papeles, resumen }: ContraEquipo): boolean =>
  !sinDespacho() || resumen.sinPareja < papeles.length;

export const pintores: readonly Pintor[] = [
  {
    de: ['contraEquipo', 'avance', 'fechas', 'correcciones'],
    pintar({ contraEquipo: dicho, avance }) {
      const contraEquipo = dicho && hayQueDecir(dicho) ? dicho : null;
      ponerOculto($('#avance-equipo')!, !contraEquipo);
      if (contraEquipo) {
        pintarResumen(contraEquipo);
        const tono = yaCerrada() ? '' : tonoDe(contraEquipo);
        ponerCuenta($('#cuenta-equipo'), contraEquipo.papeles.length, tono);
      }
      pintarSeccion(SECCION, contraEquipo !== null, () => {
        if (!contraEquipo) return false;
        ponerTexto($('#equipo-resumen')!, frase(contraEquipo));
        ponerFilas($('#equipo-pastillas')!, contraEquipo.pastillas.map(comoVa), {
          clave: ({ texto }) => String(texto),
          fila: una => pastillas([una]).firstElementChild as HTMLElement,
        });
        const clave = ({ id }: ComparisonRow) => id;
        const como = { clave, fila, con: [avance?.rubros, yaCerrada()] };
        return ponerLista($('#equipo-filas')!, contraEquipo.papeles, como, 'contra-equipo');
      });
    },
  },
];

export function iniciarContraEquipo(): void {
  $('#avance-equipo')!.addEventListener('click', () => irASeccion(SECCION));
  iniciarHojaContra();
}
