// «Para revisar»: los papeles que ya pasaron su revisión y, primero, los que traen algo por corregir.

import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { faltaQueEscojan, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import { cuentaRevisar } from '../../../cimientos/panel/comun/estados.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo, firmaEsta } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { noCorre } from '../../../cimientos/panel/renderer/encargo.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  ponerCuenta,
  ponerLista,
  renglonLargo,
  verMas,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import {
  type DeOtro,
  deUnaVez,
  estadoDeRespuesta,
  idsPorCorregir,
} from '../../../dudas/pendientes/comun/corregir.ts';
import type { Pendientes } from '../../../dudas/pendientes/comun/panel.ts';
import {
  respuestasSinEntrar,
  rotuloAplicar,
  sePidioCambio,
  todasDe,
} from '../../../dudas/pendientes/comun/sin_entrar.ts';
import { contestarPendientes } from '../../../dudas/pendientes/renderer/contestar.ts';
import { abrirDeUnaVez } from '../../../dudas/pendientes/renderer/de_una_vez.ts';
import {
  aQuienLeToca,
  loDecideOtro,
  yaNoSeContestan,
} from '../../../dudas/pendientes/renderer/responder.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';
import {
  cuantosAprobados,
  enOrdenDeRevisar,
  faltaEscoger,
  quienMasLoHizo,
} from '../../../equipo/entre_compus/renderer/papeles.ts';
import { horarioDeRutina } from '../../../fila/rutina/renderer/panel.ts';
import { llevaCorregirlo } from '../../../fila/tablero/renderer/lleva.ts';
import { cambioSinHacer } from '../../mejoras/comun/leer.ts';
import { botonMejorar } from '../../mejoras/renderer/hoja.ts';
import { botonRevisar } from '../../revision/renderer/hoja.ts';
import { aplicarRespuestas, corregirAhora } from '../comun/pedidos.ts';
import { porCorregir, renglonDe } from '../comun/porcorregir.ts';
import { esDeOtraCompu } from './abrir_de_otra.ts';
import { abrirCambioPapel } from './cambio.ts';
import { filaDeOtraCompu } from './de_otra.ts';
import { botonAbrir, claveDePapel, renglonDePapel } from './renglon.ts';
import { tambienLoHizo } from './tambien.ts';
import { vecinos } from './vecinos.ts';

const TRES = 3;

/** En una copia se dice sin nombrar a nadie. */
const deOtro: DeOtro = p => (soloVer ? null : aQuienLeToca(p));

function loQueEspera(papel: Papel, pendientes: Pendientes | null) {
  // In a copy the routine is passed as null, so the expected wait is worked out there without a
  // schedule.
  const rutina = soloVer ? null : horarioDeRutina();
  // Both filaPorCorregir and the comparison values in pintar go through here, so the sentence a
  // row shows and the one compared come from the same rule. It takes the current time, so the same
  // papel can give another sentence later on.
  const espera = porCorregir(papel, pendientes, rutina, new Date(), deOtro, miNombre());
  // En la de ejemplo nada se corrige solo.
  return visor?.ejemplo && espera.seCorrige ? { ...espera, renglon: null } : espera;
}

/** Lo que encontró su revisión. */
function listaDeCorrecciones(
  { corregir = [], corrida, nombre }: Papel,
  pendientes: Pendientes | null,
): HTMLElement {
  // Ya cerrada, ninguna espera nada.
  const solo = corregir.length === 1 || yaCerrada();
  // Each correction becomes one long row, and `solo` tells renglonDe that it stands alone or that
  // the legajo is closed. With an empty `corregir` this would be an empty list, which is why
  // filaPorCorregir checks the length before calling.
  const lista = con(
    nodo('ul', 'correcciones-papel'),
    ...corregir.map(una =>
      renglonLargo(renglonDe(una, solo, pendientes, Boolean(soloVer), deOtro, miNombre())),
    ),
  );
  // The key falls back to the name when the papel has no corrida, so there is a key in either
  // case.
  verMas(lista, `corregir-${corrida ?? nombre}`, TRES);
  return lista;
}

function botonContestar(
  papel: Papel,
  faltan: readonly string[],
  pendientes: Pendientes | null,
): HTMLElement | null {
  // Returning null is how this says “no button”: renglonDePapel filters the empty entries out of
  // `botones`. Until the pendientes have arrived there is nothing to answer against.
  if (faltan.length === 0 || !pendientes) return null;
  const { nombre, rubro } = papel;
  // Counts those of `faltan` that deUnaVez puts in `asi`, given what someone else decides. With 3
  // the button reads “Contestar los 3” and opens them together; with 1 or 0 it reads “Contestar”
  // and goes through contestarPendientes.
  const juntos = deUnaVez(pendientes.abiertas, faltan, loDecideOtro).asi.length;
  const varios = `Contestar los pendientes de “${nombre}”`;
  return juntos > 1
    ? boton('boton-acento', `Contestar los ${juntos}`, () =>
        abrirDeUnaVez(idsPorCorregir(papel), varios, nombreDeRubro(rubro)),
      )
    : boton('boton-acento', 'Contestar', () => contestarPendientes(faltan));
}

function botonCorregir(papel: Papel, rubro: string): HTMLElement {
  const { corregir_desde, corrida, nombre } = papel;
  const pedido = corregirAhora(papel, rubro);
  // The second argument identifies the request: rubro, name and the moment or corrida being
  // corrected. When corregir_desde changes the key changes too, so a new round of corrections is
  // not mistaken for the one already requested.
  return botonPedir(
    'Corregir ahora',
    `corregir-${claveDePapel(papel)}|${corregir_desde ?? corrida}`,
    {
      ...pedido,
      de: [papel],
      // A function rather than a ready value, so what the correction takes is worked out when the
      // question is asked and not when the row is painted.
      pregunta: () =>
        preguntaDe('corregirAhora', {
          nombre,
          visible: pedido.visible,
          lleva: llevaCorregirlo(papel),
        }),
    },
  );
}

function filaPorCorregir(papel: Papel, pendientes: Pendientes | null): HTMLElement {
  const { corregir = [] } = papel;
  const rubro = nombreDeRubro(papel.rubro);
  // `seCorrige` decides the button and `renglon` the sentence, independently. In the example one
  // the sentence is dropped but the button can still appear.
  const { faltan, renglon, seCorrige } = loQueEspera(papel, pendientes);
  // Conditions are written inline and leave false or null behind; renglonDePapel removes such
  // values from `estado` and `botones`. Once the legajo is closed, neither the sentence about when
  // it gets corrected nor the correct button is offered.
  return renglonDePapel({
    papel,
    rubro,
    estado: [{ tono: 'warn', texto: 'Por corregir' }],
    dentro: [
      corregir.length > 0 && listaDeCorrecciones(papel, pendientes),
      !yaCerrada() && renglon && nodo('p', 'nota cuando-se-corrige', renglon),
      ...tambienLoHizo(papel),
    ],
    botones: [
      botonMejorar(papel),
      !faltaEscoger(papel) && botonAbrir(papel),
      !yaNoSeContestan() && botonContestar(papel, faltan, pendientes),
      !yaCerrada() && seCorrige && botonCorregir(papel, rubro),
    ],
  });
}

interface SinEntrar {
  ids: readonly string[];
  /** Las contestó quien lo lee. */
  tuyas: boolean;
}

/**
 * The default covers the time before the pendientes arrive, when `abiertas` is undefined: there
 * are then no open ones to look through.
 */
function sinEntrarDe(papel: Papel, abiertas: Pendientes['abiertas'] = []): SinEntrar {
  const ids = respuestasSinEntrar(papel, abiertas);
  // In a copy the answers are not attributed to the reader, so the row says “Sin sus respuestas”
  // there.
  return { ids, tuyas: !soloVer && todasDe(miNombre(), ids, abiertas) };
}

function botonAplicar(papel: Papel, { ids, tuyas }: SinEntrar): HTMLElement {
  // The ids are joined with commas inside the key, so answers 7 and 9 end it in “|7,9”. One more
  // answer makes another key, and therefore another request.
  const clave = `respuestas-${claveDePapel(papel)}|${ids}`;
  return botonPedir(rotuloAplicar(tuyas), clave, {
    ...aplicarRespuestas(papel, ids),
    de: [papel],
    clase: 'boton-acento',
    pregunta: 'aplicarRespuestas',
    datos: { nombre: papel.nombre },
  });
}

/**
 * `sinEntrar`: lo que ya se contestó de él y todavía no lleva; `pedido`: le falta un cambio que alguien pidió; `alSocio`: con una
 * firma, lo que sigue es la del socio.
 */
function filaLista(
  papel: Papel,
  sinEntrar: SinEntrar,
  pedido: boolean,
  alSocio: boolean,
): HTMLElement {
  const { cambio_aprobado, corregido, primera_firma } = papel;
  // Separates two cases that `corregido` alone would mix: the pill needs a correction that changed
  // something, while the “Qué cambió” button below needs just a correction.
  const cambio = corregido && !corregido.sin_cambios;
  // One flag moves three things together: the warning pill, the style passed to botonRevisar and
  // the button that applies the answers. It also silences “Ya corregido: listo para aprobar”,
  // which would contradict pending answers.
  const hay = sinEntrar.ids.length > 0;
  return renglonDePapel({
    papel,
    rubro: nombreDeRubro(papel.rubro),
    estado: [
      hay && { tono: 'warn', texto: sinEntrar.tuyas ? 'Sin tus respuestas' : 'Sin sus respuestas' },
      pedido && { tono: 'warn', texto: 'Se le pidió un cambio' },
      // Se corrigió por otra cosa: lo que dicen los de arriba todavía no lo lleva.
      cambio && !hay && !pedido && { tono: 'azul', texto: 'Ya corregido: listo para aprobar' },
      cambio_aprobado && { tono: 'warn', texto: 'Cambió después de aprobarse' },
      primera_firma && {
        tono: alSocio ? 'warn' : '',
        texto: `${alSocio ? 'Falta el socio · lo' : 'Lo'} aprobó ${primera_firma.quien ?? 'el encargado'}`,
      },
    ],
    dentro: tambienLoHizo(papel),
    botones: [
      botonMejorar(papel),
      !faltaEscoger(papel) && botonAbrir(papel),
      // También si nada cambió: lo que halló su revisión y ya no se corrigió lo sabe quien lo aprueba.
      corregido && boton('boton-vidrio', 'Qué cambió', () => abrirCambioPapel(papel)),
      botonRevisar(papel, hay ? 'boton-vidrio' : undefined),
      hay && !auxiliarEnEquipo() && !yaCerrada() && botonAplicar(papel, sinEntrar),
    ],
  });
}

const YA = 'Ya los hizo Varemo';
const ASI_SE_CERRO =
  'Así estaban cuando se cerró el legajo: para corregir o aprobar alguno, antes se abre un cambio.';
/** Se aprobó desde aquí, y falta que lo aplique la compu que lo tiene. */
const yaSeDecidio = (papel: PapelConEquipo): boolean =>
  esDeOtraCompu(papel)
    ? ![undefined, 'no_aplicada'].includes(papel.suyo.estadoEquipo?.clave)
    : Boolean(soloVer && vecinos.yaLoDecidio?.(papel));

/** De quién falta la revisión. */
function deQuienFalta(listos: readonly PapelConEquipo[]): string {
  // The checks below go from who is looking to what state the papeles are in, and the first that
  // fits wins. An auxiliar is told who approves even when the papeles are already decided, for
  // instance.
  const aprueba = listos.length === 1 ? 'lo aprueba' : 'los aprueba';
  if (auxiliarEnEquipo()) return `${aprueba} el encargado o el socio`;
  // The comparison with false is strict: when this is not a copy `soloVer?.decide` is not false,
  // so the branch is not taken by accident.
  if (vecinos.revisaLaCalidad?.() || soloVer?.decide === false) return `${aprueba} su equipo`;
  // The length check matters because `every` is true on an empty list; without it, having no papel
  // ready would read as the whole team having to choose.
  if (listos.length > 0 && listos.every(faltaQueEscojan))
    return `falta que el equipo escoja con ${listos.length === 1 ? 'cuál' : 'cuáles'} se queda`;
  if (listos.length > 0 && listos.every(yaSeDecidio))
    return listos.length === 1
      ? 'ya se decidió, y se aplica en la compu que lo tiene'
      : 'ya se decidieron, y se aplican en la compu que los tiene';
  // True when no ready papel still lacks a first decision: each one has a first signature or was
  // already decided. A mix of both counts, since the case where all were decided has left above.
  const delSocio =
    listos.length > 0 && listos.every(papel => papel.primera_firma || yaSeDecidio(papel));
  // One papel without a first signature is enough to ask for the reader's own. So is firmaEsta,
  // even when the rest already have theirs.
  if (!delSocio || firmaEsta()) return 'falta la tuya';
  // Reaching this point means the list is not empty, so `every` speaks of real papeles. If just
  // some of them had a change requested, the text names the socio's signature.
  return listos.every(papel => sePidioCambio(papel, visor?.pendientes?.abiertas))
    ? `falta el cambio que se ${listos.length === 1 ? 'le' : 'les'} pidió`
    : 'falta la del socio que firma';
}

function notaDe(listos: number, porCorregir: number, falta: string): string {
  // Closing overrides the counts: nothing can be corrected or approved then, so neither `listos`
  // nor `falta` is mentioned.
  if (yaCerrada()) return ASI_SE_CERRO;
  // The singular wording depends on the sum of both groups, not on either one. With 0 ready and 1
  // to correct, the sentence leaves out `falta`, because approval is not what comes next.
  if (listos + porCorregir === 1)
    return listos === 1
      ? `Ya lo hizo Varemo y pasó su revisión: ${falta}.`
      : 'Ya lo hizo Varemo: se corrige antes de aprobar.';
  if (porCorregir === 0) return `${YA} y pasaron su revisión: ${falta}.`;
  // Only the mixed and the all-to-correct cases get this far. With 1 ready and 2 to correct the
  // note ends “…antes de aprobar; el otro ya pasó su revisión: falta la tuya.”; with 0 ready it
  // stops after “antes de aprobar”.
  const pasaron = listos === 1 ? 'el otro ya pasó' : 'los demás ya pasaron';
  const demas = listos > 0 ? `; ${pasaron} su revisión: ${falta}.` : '.';
  return `${YA}. Los que dicen “Por corregir” se corrigen antes de aprobar${demas}`;
}

export const pintores: readonly Pintor[] = [
  {
    de: [
      'avance',
      'pendientes',
      'correcciones',
      'ejemplo',
      'equipo',
      'fechas',
      'auditable',
      'calidad',
      'mejoras',
    ],
    pintar({ avance, pendientes, correcciones, mejoras, ejercicio }) {
      const papeles = enOrdenDeRevisar();
      // `en` looks across this computer and the others, while deAqui keeps what belongs here. The
      // counts and the note use the first; the parts that need local data use the second.
      const en = (estado: string) => papeles.filter(papel => papel.estado === estado);
      const deAqui = (unos: readonly PapelConEquipo[]) => unos.filter(uno => !esDeOtraCompu(uno));
      const porRevisar = [...en('por_corregir'), ...en('listo')];
      const [deCorregir, listos] = [deAqui(en('por_corregir')), deAqui(en('listo'))];
      // A distancia, lo que ya se puede aprobar va antes que lo que se corrige allá.
      const suyos = soloVer ? [...listos, ...deCorregir] : [...deCorregir, ...listos];
      // Those of other computers go last, whatever their state, and among them the ones to correct
      // come first. Splitting on esDeOtraCompu both times leaves each papel in the list once.
      const todos = [...suyos, ...porRevisar.filter(esDeOtraCompu)];
      const { texto, tono } = cuentaRevisar(todos);
      // Dice lo mismo que «Lo que espera de ti», o por qué no.
      const ya = en('listo').filter(yaSeDecidio).length;
      ponerCuenta(
        $('#cuenta-revisar'),
        texto,
        yaCerrada() || ya === todos.length || todos.every(noCorre) ? '' : tono,
        ya > 0 ? `${ya} ya ${ya === 1 ? 'decidido' : 'decididos'}` : null,
        'gris',
      );
      pintarSeccion('#lista-revisar', todos.length > 0, () => {
        ponerTexto(
          $('#revisar-nota')!,
          notaDe(en('listo').length, en('por_corregir').length, deQuienFalta(en('listo'))),
        );
        const n = cuantosAprobados();
        // With none approved the line is hidden; the text is still written beneath, so it is up to
        // date when it shows again.
        ponerOculto($('#revisados-cuenta')!, n === 0);
        ponerTexto(
          $('#revisados-cuenta')!,
          n === 1 ? '1 aprobado por el equipo' : `${n} aprobados por el equipo`,
        );
        // These three helpers serve twice, for the comparison values and for building the row, so
        // that both see the same answer. alSocio turns false once a change was requested or the
        // decision was made, and filaLista then says just who approved, without the warning tone.
        const sinEntrar = (papel: Papel) => sinEntrarDe(papel, pendientes?.abiertas);
        const pedido = (papel: Papel) =>
          cambioSinHacer(mejoras, papel, ejercicio) !== undefined ||
          // En una copia, quien lo pidió de lejos ya lo lee en su renglón.
          (!soloVer && sePidioCambio(papel, pendientes?.abiertas));
        // El que regresó con un cambio espera al encargado.
        const alSocio = (papel: Papel) =>
          !sePidioCambio(papel, pendientes?.abiertas) && !yaSeDecidio(papel);
        // `con` gathers what the rows take from outside their own papel: who is looking, whether
        // it is closed, the answers and the requested changes. A row that starts reading some new
        // outside value needs it added here as well.
        return ponerLista(
          $('#revisar-filas')!,
          todos,
          {
            con: [
              avance?.rubros,
              listos.map(sinEntrar),
              listos.map(pedido),
              listos.map(alSocio),
              correcciones?.decide.puede,
              auxiliarEnEquipo(),
              yaCerrada(),
              yaNoSeContestan(),
              todos.map(quienMasLoHizo),
              deCorregir.map(papel => [
                loQueEspera(papel, pendientes).renglon,
                idsPorCorregir(papel).map(id => estadoDeRespuesta(id, pendientes, deOtro)),
              ]),
            ],
            clave: claveDePapel,
            // Origin is checked before state, because a papel of another computer can be in either
            // state and has its own row. After that, only por_corregir and listo can arrive, so
            // the last branch needs no check.
            fila(papel) {
              if (esDeOtraCompu(papel)) return filaDeOtraCompu(papel);
              return papel.estado === 'por_corregir'
                ? filaPorCorregir(papel, pendientes)
                : filaLista(papel, sinEntrar(papel), pedido(papel), alSocio(papel));
            },
          },
          'lista-revisar',
        );
      });
    },
  },
];
