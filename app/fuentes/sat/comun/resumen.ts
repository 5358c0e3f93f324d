// En qué va la bajada del SAT, en palabras, y lo que se pregunta antes de cada paso.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import {
  comprobantes,
  facturas as cuantas,
  fechaCorta,
  fechaLarga,
  pesos,
  tiempo,
} from './cifras.ts';
import { enLista, type Lista69b, lista69bEnCorto } from './lista69b.ts';
import type { Avance, Empresa, Folios, Pruebas, SatState } from './registros.ts';

/**
 * The optional flags are either true or absent, so a branch of resumen() offers an action by
 * spreading it in and withholds it by leaving it out.
 */
export interface Resumen {
  chip: Pill;
  titulo: string;
  texto: string;
  nota: string;
  /** De 0 a 1, mientras baja. */
  progreso?: number;
  /** El año ya está: se puede comparar otra vez. */
  comparar?: true;
  seguir?: true;
  reintentar?: true;
}

/**
 * A missing or zero rangos means the year has not been split yet, so it says "Empezando" instead
 * of "0 de 0".
 */
const partes = ({ rangos, hechos }: Avance) =>
  rangos ? `Van ${conComas(hechos ?? 0)} de ${conComas(rangos)} partes del año` : 'Empezando';
const van = (estado: Avance) => `${partes(estado)}: ${comprobantes(estado.registros)}`;

/** «5 de 37 facturas», las que se piden por su folio. */
const porSuFolio = ({ bajados, total }: Folios) =>
  `${conComas(bajados)} de ${conComas(total)} ${total === 1 ? 'factura' : 'facturas'}`;

/** Cuántas facturas hallaron las pruebas, entre todas. */
const porRevisar = (pruebas: Pruebas | null) =>
  pruebas?.ok ? pruebas.pruebas.reduce((suma, una) => suma + una.cuantos, 0) : 0;

/** Las que el SAT tiene y el cliente no, y todavía no se bajan por su folio. */
export function sinFactura(sat: SatState | null): number {
  // por_bajar wins whenever it is present, even at 0, which means the missing invoices have been
  // fetched. Without it, cuantos stands in: a test with cuantos 145 and no por_bajar gives 145.
  const suya = sat?.pruebas?.ok && sat.pruebas.pruebas.find(una => una.id === 'sat_sin_factura');
  return suya ? (suya.por_bajar ?? suya.cuantos) : 0;
}

/** `cerrado`: su legajo ya se cerró, y no se baja ni se compara nada más. */
export function resumen(sat: SatState | null, cerrado = false): Resumen {
  // A null sat becomes empty values, which match none of the branches and reach the last return,
  // the invitation to start.
  const { estado = {}, corriendo, que, fin } = sat ?? {};
  const bajando: Pill = { texto: 'Bajando', tono: 'azul' };
  // Both counts default to 0, so with nothing requested hechos < rangos is false and seguir is not
  // offered.
  const { rangos = 0, hechos = 0, folios } = estado;
  // Con el año ya bajado, lo que no salió son las facturas que le faltan: se siguen pidiendo ésas.
  const porFolio = estado.terminado && sinFactura(sat) > 0 && { comparar: true as const };
  // A medias, una contraseña mal escrita no hace que se pida otra vez todo el año.
  const aMedias = hechos < rangos && { seguir: true as const };

  // A running download is checked before fin, so the result of an earlier run cannot hide the
  // current progress.
  if (corriendo && que === 'xml') {
    // This van is local to the block and hides the helper of the same name. Before folios arrives
    // the zeros give "Van 0 de 0 facturas", and the test on total keeps progreso at 0 instead of
    // dividing by zero.
    const van = folios ?? { bajados: 0, total: 0, faltan: 0 };
    return {
      chip: bajando,
      titulo: 'Bajando sus facturas del SAT',
      texto: `Van ${porSuFolio(van)}.`,
      nota: 'Se piden de una en una. Si el SAT llega a su límite del día, mañana sigue con las que falten.',
      progreso: van.total ? van.bajados / van.total : 0,
    };
  }
  // Reached for any other running download. An empty answer from tiempo() means the remaining time
  // is unknown, and a sentence explaining when it will be known takes its place.
  if (corriendo) {
    const falta = tiempo(estado.falta_segundos);
    return {
      chip: bajando,
      titulo: 'Bajando del SAT',
      texto: `${van(estado)}. ${falta ? `${falta}.` : 'Cuánto falta se sabe al terminar la primera parte.'}`,
      nota: 'Puedes seguir trabajando. Si cierras Varemo, se detiene y la próxima vez sigue donde se quedó.',
      progreso: rangos ? hechos / rangos : 0,
    };
  }
  // Needs something worth showing: a finished year, or a comparison or list check that succeeded.
  // A closed file without them goes on to the branches below. sat cannot be null here, because
  // each of these values comes from it.
  if (cerrado && (estado.terminado || sat?.pruebas?.ok || sat?.lista69b?.ok))
    return loHallado(sat!);
  // Comes before the other readings of fin: the busy answer also has ok false, and if it carried
  // que_hacer it would otherwise be shown as a failed download.
  if (fin?.ocupado)
    return {
      chip: bajando,
      titulo: 'Ya se está bajando',
      texto: fin.error ?? '',
      nota: rangos ? `${van(estado)}.` : '',
      ...aMedias,
    };
  if (fin?.efirma)
    return {
      chip: { texto: 'Revisa la e.firma', tono: 'rojo' },
      titulo: 'La e.firma no sirvió',
      texto: fin.error || fin.que_hacer || 'Revisa la e.firma y su contraseña con el cliente.',
      nota: 'No se le mandó nada al SAT. Elige otra vez sus archivos o escribe otra vez la contraseña.',
      ...porFolio,
      ...aMedias,
    };
  // A failure without que_hacer has nothing to advise, so it falls through to the finished,
  // half-done or start text.
  if (fin && !fin.ok && fin.que_hacer) {
    // The title already says that the SAT does not answer, so the same opening is cut from the
    // text: "El SAT no contesta. Revisa tu internet." becomes "Revisa tu internet."
    const calla = fin.por === 'no_contesta';
    // Lo demás falló en esta compu, como un disco lleno.
    const delSat = fin.por === 'rechazo' || fin.incompleto;
    return {
      chip: { texto: estado.terminado ? 'Listo' : 'Detenido', tono: 'rojo' },
      titulo: calla
        ? 'El SAT no contesta'
        : delSat
          ? 'El SAT no aceptó todo'
          : 'No se pudo bajar todo',
      texto: calla ? fin.que_hacer.replace(/^El SAT no contesta\.\s*/i, '') : fin.que_hacer,
      nota: rangos
        ? `${van(estado)} ya ${estado.registros === 1 ? 'está' : 'están'} en la compu.`
        : '',
      reintentar: true,
      ...porFolio,
    };
  }
  // Stands after the failures so that a failed invoice download is still reported when the year
  // itself is complete.
  if (estado.terminado) return terminado(sat!);
  // With 9 of 26 parts, 9 / 26 is 0.346 and the chip reads "35 %".
  if (rangos && hechos < rangos)
    return {
      chip: { texto: `${Math.round((hechos / rangos) * 100)} %`, tono: 'warn' },
      titulo: 'A medias',
      texto: `${van(estado)}.`,
      nota:
        (fin?.detenido && fin.que_hacer) ||
        'Lo que ya se bajó no se pierde: “Seguir” sigue donde se quedó, sin volver a pedirle nada al SAT.',
      seguir: true,
    };
  return {
    chip: { texto: 'Sin bajar' },
    titulo: 'Los comprobantes del SAT',
    texto:
      'Baja del SAT lo que tiene de esta empresa en el año, para compararlo con sus facturas y su contabilidad.',
    nota:
      fin?.que_hacer ||
      'Hace falta la e.firma del cliente (su certificado, su llave privada y su contraseña).',
  };
}

/** Con el legajo cerrado queda lo que se halló, y nadie tiene que hacer nada. */
function loHallado({ estado, pruebas, lista69b }: SatState): Resumen {
  // listados includes the company itself; hallados adds up cuantos over the tests, and is 0 when
  // the comparison did not succeed.
  const [listados, hallados] = [enLista(lista69b), porRevisar(pruebas)];
  const { folios, hasta, hechos = 0, rangos = 0 } = estado;
  // Becomes false when no part is missing, hence the "|| ''" below: without it the template would
  // print the word "false".
  const partes =
    hechos < rangos && ` Llegaron ${conComas(hechos)} de ${conComas(rangos)} partes del año.`;
  // The comparison counts as whole unless completo is exactly false or it was made with another
  // number of records. A missing registros is taken as equal to the current one.
  const entera =
    pruebas?.completo !== false && (pruebas?.registros ?? estado.registros) === estado.registros;
  // The chip carries no tone, unlike the one in terminado(): with the file closed, red or amber
  // would ask for work nobody can do.
  return {
    chip: {
      texto:
        listados > 0
          ? `${conComas(listados)} en la lista del 69-B`
          : hallados > 0
            ? `${conComas(hallados)} con diferencias`
            : comprobantes(estado.registros),
    },
    titulo: 'Lo que se bajó del SAT',
    texto: `${comprobantes(estado.registros)} del SAT.${partes || ''}`,
    nota: [
      hasta && `Llega hasta ${fechaCorta(hasta)}.`,
      lista69bEnCorto(lista69b),
      pruebas?.ok
        ? `Se compararon con ${entera ? '' : 'una parte de '}las facturas de la carpeta del cliente ${fechaCorta(pruebas.cuando)}${hallados > 0 ? `: ${conComas(hallados)} con diferencias` : ''}.`
        : 'No se compararon con las facturas de la carpeta del cliente.',
      !lista69b?.ok && 'Sus proveedores no se buscaron en la lista del 69-B.',
      folios?.bajados &&
        `Del SAT se ${folios.bajados === 1 ? 'bajó' : 'bajaron'} ${porSuFolio(folios)} que no traía el cliente.`,
    ]
      .filter(Boolean)
      .join(' '),
    comparar: true,
  };
}

/**
 * Green needs everything at once: nobody listed, no differences, and both checks current and
 * complete. Listed taxpayers outrank differences in the chip, and the note then names both, so the
 * differences are not lost behind the first number.
 */
function terminado({ estado, pruebas, lista69b, fin }: SatState): Resumen {
  const [listados, revisar] = [enLista(lista69b), porRevisar(pruebas)];
  const { folios } = estado;
  const corto = lista69bEnCorto(lista69b);
  // Lo que se revisó antes de que llegara lo último no habla de eso.
  const alDia = (una: Pruebas | Lista69b | null) =>
    una?.ok === true && (una.registros ?? estado.registros) === estado.registros;
  // Con aviso, la lista no se pudo bajar y se usó la de antes: en ella no está quien entró después.
  const [comparado, buscado] = [alDia(pruebas), alDia(lista69b) && !lista69b?.aviso];
  // Strictly false: a result that does not mention completo is treated as complete.
  // filasDePruebas() follows the same rule.
  const aMedias = pruebas?.completo === false;
  return {
    chip:
      listados > 0
        ? { texto: `${conComas(listados)} en la lista del 69-B`, tono: 'rojo' }
        : revisar > 0
          ? { texto: `${conComas(revisar)} por revisar`, tono: 'warn' }
          : comparado && buscado && !aMedias
            ? { texto: 'Listo', tono: 'ok' }
            : { texto: 'Falta revisar', tono: 'warn' },
    titulo: estado.hasta ? 'Ya está lo que va del año' : 'Ya está todo el año del SAT',
    texto: `${comprobantes(estado.registros)} del SAT${estado.registros === 1 ? '' : ', emitidos y recibidos, vigentes y cancelados'}.`,
    nota: [
      estado.hasta &&
        `Llega hasta ${fechaCorta(estado.hasta)}: lo demás, unos días después de cerrar el mes.`,
      corto,
      corto && revisar > 0 && `Y ${conComas(revisar)} por revisar contra las facturas del cliente.`,
      pruebas && comparado
        ? `Se compararon con ${aMedias ? 'una parte de ' : ''}las facturas de la carpeta del cliente ${fechaCorta(pruebas.cuando)}.`
        : 'Falta compararlos con las facturas de la carpeta del cliente.',
      !buscado && 'Falta buscar a sus proveedores en la lista del 69-B de hoy.',
      folios?.bajados &&
        `Del SAT ya se ${folios.bajados === 1 ? 'bajó' : 'bajaron'} ${porSuFolio(folios)} que no traía el cliente.`,
      fin?.que_hacer,
    ]
      .filter(Boolean)
      .join(' '),
    comparar: true,
  };
}

const INTERNET = {
  etiqueta: 'Gasta',
  texto: 'No gasta de tu límite de Claude; sólo internet.',
};

/** La empresa de una e.firma, como la nombra su certificado. */
export const deCual = (empresa: Empresa | null): string =>
  empresa ? [empresa.nombre, `RFC ${empresa.rfc}`].filter(Boolean).join(' · ') : '';

/** Lo que se pregunta antes de bajar; `facturas`, cuántas se piden por su folio. */
export function pregunta(
  facturas: number,
  sigue: boolean,
  empresa: Empresa | null,
): ActionQuestion {
  // preguntaDeBajar() fills renglones on each of its paths, which is what the "!" below relies on.
  const que = preguntaDeBajar(facturas, sigue);
  if (!empresa) return que;
  const texto = `${deCual(empresa)}. Confirma que es la de esta auditoría.`;
  // Puts the company first, so it is the first row read before confirming, and builds a new array
  // instead of changing the one received.
  return { ...que, renglones: [{ etiqueta: 'La e.firma es de', texto }, ...que.renglones!] };
}

/** Lo que se dice al quitar lo que trajo la e.firma de otra empresa. */
export function quitado(pendientes: number, papeles: readonly string[]): string {
  // The plural is built even for 0, but the list below includes the sentence just when pendientes
  // is above zero.
  const retirados =
    pendientes === 1
      ? 'Con eso se retiró el pendiente que salía de ahí.'
      : `Con eso se retiraron los ${conComas(pendientes)} pendientes que salían de ahí.`;
  const cuales = enumerar(papeles.map(uno => `“${uno}”`));
  const citan =
    papeles.length === 1
      ? `El papel ${cuales} lo cita: revísalo.`
      : `Los papeles ${cuales} lo citan: revísalos.`;
  return [
    'Se quitó lo que se había bajado.',
    pendientes > 0 && retirados,
    papeles.length > 0 && citan,
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * facturas above zero decides before sigue is looked at, so sigue matters just for the download of
 * the year.
 */
function preguntaDeBajar(facturas: number, sigue: boolean): ActionQuestion {
  if (facturas > 0)
    return {
      pregunta: `¿Bajar ${cuantas(facturas)} del SAT?`,
      boton: facturas === 1 ? 'Bajarla' : 'Bajarlas',
      texto:
        'Se piden de una en una, por su folio fiscal. El SAT deja bajar un número al día: si llega a él, mañana sigue con las que falten.',
      renglones: [
        INTERNET,
        {
          etiqueta: 'Vuelta atrás',
          texto: 'No cambia nada de la auditoría: sólo agrega las facturas.',
        },
      ],
    };
  // Shared by the first download and its continuation, which differ in wording but can both be
  // stopped and resumed.
  const renglones = [
    INTERNET,
    {
      etiqueta: 'Vuelta atrás',
      texto: 'Se puede detener cuando quieras y seguir después, donde se quedó.',
    },
  ];
  return sigue
    ? {
        pregunta: '¿Seguir bajando del SAT?',
        boton: 'Seguir',
        texto: 'Sigue con lo que falta; lo que ya se bajó no se vuelve a pedir.',
        renglones,
      }
    : {
        pregunta: '¿Bajar del SAT todo el año?',
        boton: 'Bajar del SAT',
        texto:
          'Se piden al SAT los datos de cada factura del año, emitidas y recibidas, mes por mes. Con muchas, puede tardar horas: puedes seguir trabajando. Al terminar, se comparan con las facturas del cliente y sus proveedores se buscan en la lista pública del 69-B del SAT.',
        renglones,
      };
}

export interface FilaDePrueba {
  id: string;
  titulo: string;
  chip: Pill;
  que_hacer: string;
  fundamento: string;
  ejemplos: string[];
}

/**
 * Feminine, to agree with "facturas". A side that is not listed gives undefined, and the example
 * line leaves it out.
 */
const LADOS: Record<string, string> = { emitidos: 'emitidas', recibidos: 'recibidas' };

/**
 * One row per test, in the order received. A failed or missing comparison gives an empty list, not
 * rows that say nothing was found.
 */
export function filasDePruebas(pruebas: Pruebas | null | undefined): FilaDePrueba[] {
  if (!pruebas?.ok) return [];
  // Finding none is green just when the comparison was not partial; otherwise the chip says "hasta
  // ahora" and has no tone, since the rest may still hold some.
  const ninguna: Pill =
    pruebas.completo === false
      ? { texto: 'Ninguna hasta ahora' }
      : { texto: 'Ninguna', tono: 'ok' };
  return pruebas.pruebas.map(({ id, titulo, cuantos, monto, que_hacer, fundamento, ejemplos }) => ({
    id,
    titulo,
    que_hacer,
    fundamento,
    chip:
      cuantos === 0
        ? ninguna
        : {
            texto: `${conComas(cuantos)} · ${pesos(monto)}`,
            tono: ['cancelada', 'factura_sin_sat'].includes(id) ? 'rojo' : 'warn',
          },
    ejemplos: ejemplos.map(una =>
      [fechaLarga(una.fecha), pesos(una.monto), LADOS[una.lado ?? ''], una.uuid]
        .filter(Boolean)
        .join(' · '),
    ),
  }));
}
