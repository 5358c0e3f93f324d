// «Te espera»: lo que esta persona puede decidir de una auditoría, y lo que sólo se atiende en la compu que la lleva.

import {
  faltaQueEscojan,
  type Papel,
  SE_ESCOGE_ANTES,
  tambienLoHizoOtro,
} from '../../app/cimientos/panel/comun/avance.ts';
import { nodo, type Quiza } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { loQueSeAcepta } from '../../app/cimientos/texto/comun/aceptar.ts';
import { citado, ver } from '../../app/cimientos/texto/comun/comillas.ts';
import { enumerar } from '../../app/cimientos/texto/comun/enumerar.ts';
import { conMayuscula, texto } from '../../app/cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../app/cimientos/texto/comun/frases.ts';
import { conLoDecidido, decididoEnOtra } from '../../app/distancia/copias/comun/ya_decidido.ts';
import { esperaElCambio, pastillaDe } from '../../app/distancia/decisiones/comun/de_la_copia.ts';
import type { DecisionRow } from '../../app/distancia/decisiones/comun/registros.ts';
import { yaCuenta } from '../../app/distancia/mirar/comun/pedir.ts';
import { porPlaticar } from '../../app/distancia/mirar/comun/por_decidir.ts';
import { CON_QUE } from '../../app/firma/calidad/comun/espera.ts';
import * as decision from '../copia/decisiones.ts';
import { type Copia, entregadoDe, esElPapel, type Pregunta, porConcluir } from '../copia/leer.ts';
import type { Contenido } from '../copia/registros.ts';
import {
  fila,
  grupo,
  pastilla,
  porAtender,
  preguntarEn,
  principal,
  segundo,
  vacio,
} from '../marco/piezas.ts';
import { ahora } from '../marco/reloj.ts';
import { abrirHoja, comoLlega, recomendado } from './decidir.ts';
import { confirmarLoPlaticado } from './decisiones.ts';
import { filaDeFecha } from './fechas.ts';
import { mandar } from './mandar.ts';
import { elOrigen, filas, memoria, yaDecidi } from './memoria.ts';
import { leerPapel } from './nota.ts';
import { abrirPapel } from './papel.ts';
import { comoVaAprobado, leToca } from './revisar.ts';
import { tarjetasDeTomas } from './tomas.ts';

const SE_PLATICA = 'Se platica en tu compu, con tu cuenta de Claude.';
const OTRA_COSA = 'Si prefieres otra cosa, platícalo en tu compu, con tu cuenta de Claude.';

/**
 * With no decision it gives null, so a row can include it without checking first.
 */
const yaVa = (suya: DecisionRow | null): Quiza<HTMLElement> => suya && pastilla(pastillaDe(suya));

/**
 * A row for a paper this person has to review: how it stands, and a button to read it or to get
 * its PDF when the copy brings a delivery for it.
 */
function paraRevisar(copia: Copia, papel: Papel): HTMLElement {
  const { nombre, nota, primera_firma, tambien = [] } = papel;
  const { entrega } = entregadoDe(copia, papel);
  const porEscoger = faltaQueEscojan(papel);
  const va = comoVaAprobado(copia, papel);
  // Both keys are compared as text, so a numeric 5 still finds "5".
  const rubro = copia.rubros.find(({ clave }) => String(clave) === String(papel.rubro))?.nombre;
  const cambio = yaDecidi(copia, 'cambio_papel', uno => esElPapel(uno, papel), papel.desde);
  // Espera al encargado: se ve, y no se cuenta.
  const alEncargado = esperaElCambio(papel, cambio, copia.pendientes);
  // The ending about the missing signature is left off while the row waits for the encargado,
  // because then this person's signature is not what holds it up.
  const dice = [
    rubro,
    // Su salvedad, o que cambió después de aprobarse: como en la compu.
    nota,
    ...tambien.map(({ quien, estado }) => tambienLoHizoOtro(quien ?? 'otra compu', estado)),
    porEscoger && SE_ESCOGE_ANTES,
    cambio && 'Ya pediste un cambio en él.',
    primera_firma?.quien &&
      `Ya lo aprobó ${primera_firma.quien}${alEncargado ? '' : ': falta tu firma'}.`,
    !entrega && `No viene en la copia: se abre en ${copia.quien}.`,
  ];
  const abrir = () => entrega && abrirPapel(copia, papel, entrega);
  const pedir = () => {
    if (!entrega) return;
    // Once the paper has been asked for, the question is not put again and the paper opens
    // directly.
    if (elOrigen().yaSePidio(copia.vista, entrega)) return abrir();
    // Only an explicit false means the computer is off; when en_linea is not known, the text
    // promises a few minutes.
    const llega =
      copia.vista.en_linea === false
        ? `Lo manda ${copia.quien}, que está apagada: llega cuando se prenda.`
        : `Lo manda ${copia.quien}, cifrado: llega en unos minutos.`;
    const pregunta = { titulo: '¿Pedir este papel en PDF?', texto: llega, si: 'Pedirlo' };
    preguntarEn(esta, pregunta, abrir);
  };
  // Three cases: a delivery with a note is read right here, with no question; any other delivery
  // goes through pedir; with no delivery there is no button, and the row's text says where to open
  // it.
  const boton = entrega?.nota
    ? segundo('Leer', () => leerPapel(copia, papel, entrega))
    : entrega && segundo('Ver en PDF', pedir);
  const esta = fila({ titulo: nombre, dice, hace: [boton, va] });
  esta.classList.toggle('corta', !va);
  // The attribute carries no value: being there is the mark. It is set when the next step belongs
  // to someone else, either the encargado or whoever still has to choose.
  if (alEncargado || porEscoger) esta.dataset.va = '';
  return esta;
}

/**
 * What conAsi needs to offer one recommendation that is accepted just as it stands.
 */
interface Asi {
  titulo: string;
  /** Lo que se lee antes de decidirlo, un renglón cada cosa. */
  detalle?: readonly Quiza<string>[];
  recomienda: string;
  /**
   * Null while nothing has been decided, which is what keeps the button on the row.
   */
  ya: DecisionRow | null;
  /**
   * A function and not a value, so painting the list builds no decision; it runs when the person
   * accepts.
   */
  contenido: () => Promise<Contenido>;
}

/**
 * The row shows the short recommendation, and the sheet adds the detail before accepting. Once
 * decided, the pill takes the button's place, so the row cannot send it again.
 */
function conAsi(copia: Copia, { titulo, detalle, recomienda, ya, contenido }: Asi): HTMLElement {
  const decidir = () =>
    abrirHoja({
      de: copia,
      titulo: `“Así”: ${titulo}`,
      si: 'Así',
      cuerpo: [
        ...(detalle ?? []),
        recomendado(recomienda),
        comoLlega(copia.quien, copia.vista.en_linea),
      ],
      // The content is built first and then sent; what mandar answers is what the sheet receives.
      alSi: async () => mandar(copia, await contenido()),
    });
  return fila({ titulo, dice: [recomienda], hace: [ya ? yaVa(ya) : principal('Así', decidir)] });
}

/**
 * A socio gets the period, then the materiality, then the pending items; any other role gets just
 * the pending items.
 */
function loRecomendado(copia: Copia): HTMLElement[] {
  const suyos = copia.conAsi.map(uno => {
    const { id, atendida, comprobado, cuanto, fundamento, observado, pregunta } = uno;
    const { recomendacion, titulo } = uno;
    // Goes after the quoted basis when it has not been verified, so it is not read as settled.
    const falta = fundamento.verificado ? '' : ' (por verificar)';
    return conAsi(copia, {
      titulo: ver(titulo),
      recomienda: loQueSeAcepta(recomendacion),
      detalle: [
        loQueSeAcepta(
          [observado !== titulo && conPunto(observado), pregunta].filter(Boolean).join(' '),
        ),
        comprobado && `Contra qué se comprobó: ${loQueSeAcepta(comprobado)}`,
        cuanto && `Cuánto: ${cuanto}`,
        fundamento.cita && `Fundamento: ${loQueSeAcepta(fundamento.cita)}${falta}`,
      ],
      ya: yaDecidi(copia, 'asi_pendiente', ({ pendiente }) => pendiente === id, atendida),
      // Passes the item as it came in the copy, not the texts prepared above for the screen.
      contenido: () => decision.asiPendiente(uno),
    });
  });
  if (copia.papel !== 'socio') return suyos;
  const { materialidad, periodo, vista } = copia;
  // A period or materiality already decided through another view is left off the list entirely,
  // while one decided in this copy stays with its pill.
  const enOtra = decididoEnOtra(vista, memoria.vistas?.vistas ?? []);
  return [
    ...(periodo && !enOtra.includes('asi_periodo')
      ? [
          conAsi(copia, {
            titulo: 'El periodo de la auditoría',
            recomienda: periodo.lista
              .map(una => `${una.nombre}: ${una.periodo.toLowerCase()}`)
              .join('. '),
            detalle: periodo.lista.flatMap(({ nombre, corte, fecha, papeles }) => [
              corte && `${nombre}. ${corte}${fecha ? `; empieza el ${texto(fecha)}` : ''}.`,
              // El que va sólo en la preliminar no ve el resto del año.
              papeles.length > 0 && `Sólo en ella: ${enumerar(papeles.map(citado))}.`,
            ]),
            ya: yaDecidi(copia, 'asi_periodo', () => true, periodo.cuando),
            contenido: () => decision.asiPeriodo(copia),
          }),
        ]
      : []),
    ...(materialidad && !enOtra.includes('asi_materialidad')
      ? [
          conAsi(copia, {
            titulo: 'La materialidad',
            recomienda: materialidad.texto,
            detalle: [materialidad.base],
            ya: yaDecidi(copia, 'asi_materialidad', () => true, materialidad.cuando),
            contenido: () => decision.asiMaterialidad(copia),
          }),
        ]
      : []),
    ...suyos,
  ];
}

/**
 * Three cases, in this order: talked over and waiting, it gets the button to confirm; already
 * decided, it gets its pill; neither, it says where it is talked over.
 */
function porAutorizar(copia: Copia, una: Copia['correcciones'][number]): HTMLElement {
  const { vista } = copia;
  // The correction's id is not enough: company and computer have to match too, so an equal id from
  // another copy is not taken for this one. Only those in por_confirmar count, since the others no
  // longer need this button.
  const platicada = (memoria.mias?.decisiones ?? []).find(
    ({ estado, empresa, compu, objeto }) =>
      estado === 'por_confirmar' &&
      empresa === vista.empresa &&
      compu === vista.compu &&
      objeto.correccion === una.id,
  );
  const esEsta = ({ correccion }: { correccion?: string }) => correccion === una.id;
  // Either answer settles it, so if no authorisation is found the refusal is looked up.
  const ya = yaDecidi(copia, 'autorizar', esEsta) ?? yaDecidi(copia, 'no_autorizar', esEsta);
  const boton =
    platicada && principal('Confirmar lo platicado', () => confirmarLoPlaticado(platicada));
  const como = !platicada && !ya && SE_PLATICA;
  const insistio =
    una.insistio && `Insistió ${una.insistio}, contra un aviso: ${loQueSeAcepta(una.aviso)}`;
  return fila({ titulo: una.que, dice: [insistio, como], hace: [boton || yaVa(ya)] });
}

/** A la compu que lo tiene se le manda como está. */
function leida({ librosQueFaltan }: Copia, una: Pregunta): Pregunta {
  const leer = (escrito: string) => loQueSeAcepta(escrito, librosQueFaltan);
  // Makes a copy and leaves the original whole, since that is what decision.contestar receives. A
  // missing recommendation stays missing, so neither its label nor the “Así” button appears.
  return {
    ...una,
    titulo: ver(una.titulo),
    pregunta: leer(una.pregunta),
    recomendacion: una.recomendacion && leer(una.recomendacion),
    evidencia: leer(una.evidencia),
    fundamento: leer(una.fundamento),
  };
}

/**
 * Both openings end in a space because the recommendation is joined right behind them.
 */
const loQueHace = ({ seAnota }: Pregunta) => (seAnota ? 'Se anota: ' : 'Recomienda: ');

/** Lo que se lee antes de contestarla. */
function loQueDice(copia: Copia, una: Pregunta): Quiza<string | HTMLElement>[] {
  // Both ways of answering use this body, so the person reads the same thing before picking an
  // option as before writing their own.
  const { evidencia, fundamento, pregunta, recomendacion, titulo } = leida(copia, una);
  return [
    nodo('strong', '', titulo),
    pregunta,
    recomendacion && recomendado(recomendacion, loQueHace(una)),
    evidencia && `Por qué: ${evidencia}`,
    fundamento && `Fundamento: ${fundamento}`,
    comoLlega(copia.quien, copia.vista.en_linea),
  ];
}

/**
 * The label tapped is repeated on the sheet's button, while eleccion is what gets sent. Tapping in
 * the row only opens the sheet; nothing goes out until it is accepted there.
 */
function contestarCon(copia: Copia, una: Pregunta, eleccion: 'asi' | 'si' | 'no', boton: string) {
  abrirHoja({
    de: copia,
    titulo: 'Contestar la pregunta',
    si: `Contestar ${citado(boton)}`,
    cuerpo: loQueDice(copia, una),
    // Works from una, the question as the copy has it, and not from the texts leida prepared for
    // reading.
    alSi: async () => mandar(copia, await decision.contestar(una, eleccion)),
  });
}

function escribirRespuesta(copia: Copia, una: Pregunta): void {
  abrirHoja({
    de: copia,
    titulo: 'Contestar la pregunta',
    si: 'Contestar',
    cuerpo: loQueDice(copia, una),
    campo: {
      deQue: una.id,
      etiqueta: 'Qué quieres en su lugar',
      falta: 'Escribe qué quieres en su lugar.',
    },
    // A written answer goes as the choice 'otra', with the text beside it.
    alSi: async texto => mandar(copia, await decision.contestar(una, 'otra', texto)),
  });
}

/**
 * Decides how much can be done with a question from here: only read it, see the answer already
 * given, or answer it with the buttons its type allows.
 */
function preguntaDe(copia: Copia, una: Pregunta): HTMLElement {
  const { id, pregunta, recomendacion, tipo, titulo } = leida(copia, una);
  // leida leaves the id untouched, so it still matches the one stored in the decision.
  const ya = yaDecidi(copia, 'contestar', objeto => objeto.pregunta === id);
  const dice = [
    pregunta !== titulo && pregunta,
    recomendacion && `${loQueHace(una)}${recomendacion}`,
  ];
  // All three are needed: a role in this copy, permission to answer from a distance, and a type
  // that has buttons here. If one fails, the row shows the question with no button.
  const seContesta =
    copia.papel && copia.aDistancia.includes('contestar') && ['eleccion', 'si_no'].includes(tipo);
  if (!seContesta)
    return fila({ titulo, dice: [...dice, 'Se contesta en el chat de la compu que la lleva'] });
  if (ya) return fila({ titulo, dice, hace: [yaVa(ya)] });
  // The last argument changes only the weight of the button; what it sends is the same either way.
  const con = (eleccion: 'asi' | 'si' | 'no', texto: string, esLaPrincipal: boolean) =>
    (esLaPrincipal ? principal : segundo)(texto, () => contestarCon(copia, una, eleccion, texto));
  if (tipo === 'eleccion') {
    const otra = segundo('Escribir otra cosa', () => escribirRespuesta(copia, una));
    // With no recommendation there is nothing for “Así” to accept, so writing an answer is the
    // only way left.
    return fila({ titulo, dice, hace: [recomendacion && con('asi', 'Así', true), otra] });
  }
  // Lo recomendado va primero; si no se sabe qué recomienda, ninguna pesa más.
  const recomiendaNo = /^no\b/i.test(recomendacion ?? '');
  // The second alternative is for the accented form: in JavaScript \b does not count í as a
  // letter, so it finds no boundary between it and a comma. That is how “Sí, conviene” is
  // recognised.
  const recomiendaSi = /^s[ií]\b|^s[ií](?=[:,. ])/i.test(recomendacion ?? '');
  const [si, no] = [con('si', 'Sí', recomiendaSi), con('no', 'No', recomiendaNo)];
  // With “No conviene” the No comes first and is the main button, and Sí is secondary. With a text
  // that begins with neither, the order is Sí and No, both secondary.
  return fila({ titulo, dice, hace: recomiendaNo ? [no, si] : [si, no] });
}

/**
 * A paper left half done: it can be ordered again from here if the role and the copy's permissions
 * allow it.
 */
function queNoTermino(copia: Copia, papel: Papel): HTMLElement {
  const titulo = papel.nombre;
  const hay = yaDecidi(copia, 'volver_a_pedir', uno => esElPapel(uno, papel));
  // Pudo quedarse otra vez a medias.
  const ya = yaCuenta(hay, papel, ahora());
  // Without a role, or without this permission in aDistancia, the row only tells where it is
  // ordered.
  if (!copia.papel || !copia.aDistancia.includes('volver_a_pedir'))
    return fila({
      titulo,
      dice: ['No terminó', 'Se vuelve a pedir desde la compu que la lleva'],
    });
  const pedir = () =>
    abrirHoja({
      de: copia,
      titulo: `Volver a pedir ${citado(titulo)}`,
      si: 'Volver a pedirlo',
      cuerpo: [
        `${conMayuscula(copia.quien)} lo pone otra vez en la fila, y su asistente lo hace con su revisión.`,
        copia.vista.en_linea === false && comoLlega(copia.quien, false),
      ],
      alSi: async () => mandar(copia, await decision.volverAPedir(papel)),
    });
  // While the earlier request still counts, its pill replaces the button, so the same paper is not
  // ordered twice from this row.
  return fila({
    titulo,
    dice: ['No terminó'],
    hace: [ya ? yaVa(ya) : principal('Volver a pedirlo', pedir)],
  });
}

/**
 * These rows carry no button: they tell what is left to do on the computer, or show the pill of
 * what was already decided.
 */
const laCalidad = (copia: Copia): Quiza<HTMLElement> =>
  grupo(
    'calidad',
    'La calidad del encargo',
    copia.deLaCalidad.map(({ clave, detalle, titulo }) => {
      // One item can be settled by several kinds of decision; the first one found is shown. A key
      // that CON_QUE does not have gives an empty list, and so no pill.
      const ya = (CON_QUE[clave] ?? [])
        .map(tipo => yaDecidi(copia, tipo, () => true))
        .find(Boolean);
      // Once decided, the explanation and the place to do it are dropped and the pill speaks for
      // the row.
      const dice = ya ? [] : [detalle, 'Se hace en tu compu, con tu cuenta.'];
      return fila({ titulo, dice, hace: [ya && yaVa(ya)] });
    }),
  );

/** Quien sólo la mira, o la ve por un papel suyo, no: la lista tampoco se lo cuenta. */
const laAtiende = ({ cuenta, laRevisa, papel, vista }: Copia): boolean =>
  vista.porque !== 'papel' && (papel !== null || cuenta || laRevisa);

/** Lo que urge del calendario, que la lista también cuenta. */
function loQueUrge(copia: Copia): Quiza<HTMLElement> {
  // Null leaves the group out, because pintarEspera keeps only real elements.
  if (!laAtiende(copia)) return null;
  // A copy with no calendar counts as one with no dates, and of the dates there are, only those
  // marked avisa are listed.
  const suyas = (copia.fechas?.filas ?? []).filter(({ avisa }) => avisa);
  return grupo('urge', 'Del calendario', suyas.map(filaDeFecha));
}

function antesDeFirmar({ vista }: Copia): Quiza<HTMLElement> {
  const dice = ['El informe no se fecha antes. Se decide en tu compu, con tu cuenta.'];
  // The view goes through conLoDecidido with the rows of filas() before porConcluir says what is
  // left for this person. One view goes in, so the first result is taken as present.
  const faltan = porConcluir(conLoDecidido([vista], filas())[0]!, elOrigen().yo);
  return grupo(
    'firmar',
    'Antes de firmar',
    faltan.map(titulo => fila({ titulo, dice })),
  );
}

/**
 * Only to be read: each row shows its question and says where it is talked over, with no button
 * here.
 */
function losQuePlatica(copia: Copia): Quiza<HTMLElement> {
  return grupo(
    'pendientes',
    'Pendientes por contestar',
    porPlaticar(copia.pendientes, copia.conAsi, copia).map(({ pregunta, titulo }) =>
      fila({ titulo: ver(titulo), dice: [loQueSeAcepta(pregunta), SE_PLATICA] }),
    ),
  );
}

/** Lo demás que la lista le cuenta al encargado que decide de lejos, y que se atiende en una compu. */
function loDelEncargado({ papel, papeles }: Copia): Quiza<HTMLElement>[] {
  // For any other role the empty list spreads into nothing among the groups.
  if (papel !== 'encargado') return [];
  // Papers marked de_otra are left out. What the paper carries in cierra, if anything, goes before
  // the fixed text.
  const enEstado = (estado: Papel['estado'], dice: string) =>
    papeles
      .filter(uno => uno.estado === estado && !uno.de_otra)
      .map(({ nombre, cierra }) => fila({ titulo: nombre, dice: [cierra, dice] }));
  return [
    grupo(
      'instruir',
      'Por instruir',
      enEstado('por_instruir', 'Lo pide instruir la compu que la lleva.'),
    ),
    grupo('falta', 'Esperan información', enEstado('espera', 'Lo aclara la compu que la lleva.')),
  ];
}

/** Más que éstos tapan lo que sigue: se abren al picar su título. */
const CABEN = 6;

/**
 * Builds the whole list for one copy, and returns at least one element even when nothing is
 * waiting. A removed computer is checked first, before the closed file, because then not even the
 * questions can be answered.
 */
export function pintarEspera(copia: Copia): HTMLElement[] {
  const { correcciones, papeles, preguntas, quien, vista } = copia;
  // Ya no aplica ni manda nada: lo que llevaba sin aprobar lo sigue otra.
  if (vista.quitada)
    return [vacio(`A ${quien} se le quitó el acceso: esta copia sólo se lee, y nada espera aquí.`)];
  // Made before looking at whether the file is closed, since it is the one group that can still
  // appear after closing.
  const pregunta = grupo(
    'preguntas',
    'Preguntas del asistente',
    // Quien revisa su calidad no contesta por su equipo: no lo esperan a él.
    copia.laRevisa || !laAtiende(copia) ? [] : preguntas.map(una => preguntaDe(copia, una)),
  );
  if (copia.cerrada)
    return pregunta
      ? [vacio('Su legajo ya se cerró: sólo se contesta lo que pregunta su asistente.'), pregunta]
      : [vacio('Su legajo ya se cerró: esta copia sólo se lee, y nada espera aquí.')];
  const de = (es: (papel: Papel) => boolean) => papeles.filter(es);
  const revisar = de(uno => leToca(copia, uno));
  // Kept apart because its length is used twice: with no rows the group and its note are left out,
  // and with up to CABEN it starts open, so 6 are in view and 7 begin folded. The count in the
  // title comes from porAtender, not from the length.
  const asi = loRecomendado(copia);
  // The order here is the order on screen. Pending papers are split by nota_por: those with
  // no_termino can be ordered again, while those with gastaba only show their note. Empty groups
  // and false values fall out in the final filter.
  const grupos = [
    antesDeFirmar(copia),
    grupo(
      'revisar',
      'Para revisar',
      revisar.map(uno => paraRevisar(copia, uno)),
    ),
    asi.length > 0 &&
      grupo('asi', 'Para decidir con “Así”', [nodo('p', 'otra-cosa nota', OTRA_COSA), ...asi], {
        cuantas: porAtender(asi),
        abierto: asi.length <= CABEN,
      }),
    grupo(
      'autorizar',
      'Por autorizar',
      correcciones.map(una => porAutorizar(copia, una)),
    ),
    pregunta,
    laCalidad(copia),
    losQuePlatica(copia),
    ...loDelEncargado(copia),
    grupo(
      ...(['no-termino', 'No terminó'] as const),
      de(({ estado, nota_por }) => estado === 'pendiente' && nota_por === 'no_termino').map(uno =>
        queNoTermino(copia, uno),
      ),
    ),
    grupo(
      'pausado',
      'Se pausó',
      de(({ estado, nota_por }) => estado === 'pendiente' && nota_por === 'gastaba').map(
        ({ nombre, nota }) => fila({ titulo: nombre, dice: [nota] }),
      ),
    ),
    grupo(
      ...(['calificar', 'Por calificar'] as const),
      de(({ estado }) => estado === 'por_calificar').map(({ nombre }) =>
        fila({ titulo: nombre, dice: [`Terminó: se califica en ${quien}.`] }),
      ),
    ),
    loQueUrge(copia),
  ].filter(uno => uno instanceof HTMLElement);
  // The cards go apart from the groups because whether there are any also changes the wording of
  // the notice below.
  const tomas = !copia.laCuenta ? [] : tarjetasDeTomas(copia);
  // El encargado decide de lejos sólo en las que el despacho le puso; las demás, en su compu.
  const sinDecidir = !copia.papel && !copia.laRevisa && elOrigen().yo.rol === 'encargado';
  // A piece of the next sentence. With cards to count it reads “sólo se cuenta: lo demás que
  // espera en ella…”; otherwise, “sólo se lee: lo que espera en ella…”.
  const soloSe = copia.cuenta && tomas.length > 0 ? 'cuenta: lo demás' : 'lee: lo';
  const dondeSeDecide = `Desde aquí sólo se ${soloSe} que espera en ella se decide en ${quien}.`;
  // The notice goes first, so it is read before the rows it explains. It counts as content too:
  // the message that nothing is waiting appears only when there is no notice, no card and no
  // group.
  const todo = [...(sinDecidir ? [vacio(dondeSeDecide)] : []), ...tomas, ...grupos];
  return todo.length > 0 ? todo : [vacio('Aquí no hay nada que espere algo de ti.')];
}
