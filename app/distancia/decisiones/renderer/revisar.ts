// La hoja «Revisar» de un papel que se ve en la copia de su auditoría: se aprueba, o se le pide un cambio, y lo aplica
// la compu que la lleva.
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import type { Apertura } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { esDelPapel } from '../../../dudas/pendientes/comun/sin_entrar.ts';
import type { PendienteEnPantalla } from '../../../equipo/entre_compus/comun/pantalla.ts';
import { loDeLasOtras } from '../../../equipo/entre_compus/renderer/responder.ts';
import { EL_PAPEL, marcarAbierta } from '../../../papeles/revision/comun/abiertas.ts';
import type { Aprobado, PendienteDelPapel } from '../../../papeles/revision/comun/puente.ts';
import { comoSigueEnElPanel, PALOMITA } from '../../../papeles/revision/renderer/de_aqui.ts';
import { deOtraALaVista, YA_SE_CERRO } from '../../../papeles/revision/renderer/de_otra.ts';
import { abrirDesdeBoton, abrirRevision } from '../../../papeles/revision/renderer/hoja.ts';
import type { Leido, Origen } from '../../../papeles/revision/renderer/origen.ts';
import { pendientesDeAqui } from '../../../papeles/revision/renderer/pendientes.ts';
import { conSuCompu } from '../../mirar/comun/donde.ts';
import type { EntregaDeCopia, PapelDeCopia } from '../../mirar/comun/registros.ts';
import { abrirNotaDe } from '../../mirar/renderer/leer_nota.ts';
import { abrirLaCopia, abrirOPedir } from '../../mirar/renderer/pedidos.ts';
import { fuentesDeLaCopia, notaDeLasFuentes } from '../comun/fuentes.ts';
import type { CualCopia } from '../comun/registros.ts';
import { decidirDistancia, loMandado, type Mandado, SIN_COPIA } from './decidir.ts';
import { copiaALaVista } from './mias.ts';
import { siguienteADistancia } from './siguiente.ts';

const COMO_FUNCIONA = [
  PALOMITA,
  'Se aplica sólo si el papel sigue como lo viste; si se corrió otra vez o alguien ya lo aprobó, no se aplica y te dice qué cambió. Tu nota de revisión le llega al encargado como pendiente.',
];
const AL_ENCARGADO =
  'Le llega al encargado de la auditoría como pendiente de este papel; el papel no se aprueba.';

/** Para el encargado, que es a quien le llega. */
const COMO_PENDIENTE =
  'Queda como pendiente de este papel en la compu que lo lleva; el papel no se aprueba.';

const YA_VA = 'Eso mismo ya va en camino: espera un momento.';

interface EnLaCopia {
  papel: PapelDeCopia;
  entrega: EntregaDeCopia;
  /** Abre lo que hay de él en esta compu. */
  abrir: () => Promise<Apertura | null>;
  /** La copia que se veía al abrirlo. */
  copia: CualCopia;
}

const claveDeLaCopia = ({ id, huella }: EntregaDeCopia) => `d:${id}:${huella ?? ''}`;

/** La abrió desde su lista. */
export const anotarAbierta = (entrega: EntregaDeCopia): void =>
  marcarAbierta(almacen, claveDeLaCopia(entrega), EL_PAPEL);

/** `pedido`: con el que llegó su copia. El que es una nota viene en la que se ve. */
export const comoSeAbre =
  ({ carpeta, nota }: EntregaDeCopia, pedido?: string): EnLaCopia['abrir'] =>
  () =>
    nota ? abrirNotaDe(nota, carpeta) : abrirLaCopia(pedido!);

const esDeLaQueSeVe = ({ compu }: EntregaDeCopia) => compu === soloVer?.compu;

/** Los que tiene abiertos en otra compu de su auditoría, que es la que lo lleva. */
const enSuCompu = ({ papel, entrega }: EnLaCopia): PendienteEnPantalla[] =>
  (loDeLasOtras().compus.find(({ compu }) => compu === entrega.compu)?.pendientes ?? []).filter(
    ({ papel: suyo = '', papeles = [], rubro = '' }) =>
      esDelPapel({ papel: suyo, papeles, rubro }, papel),
  );

function abiertosDe(suyo: EnLaCopia): PendienteDelPapel[] {
  const suyos = esDeLaQueSeVe(suyo.entrega)
    ? (visor?.pendientes?.abiertas ?? []).filter(uno => esDelPapel(uno, suyo.papel))
    : enSuCompu(suyo);
  return suyos.map(({ id, titulo = '', contestada }) => ({
    id,
    titulo,
    contestado: Boolean(contestada),
  }));
}

/** Lo demás que entregó, y se aprueba con él. */
const otrosDe = ({ papel, entrega }: EnLaCopia): EntregaDeCopia[] =>
  (soloVer?.indice ?? []).filter(una => {
    const esSuyo = llavePapel(una.rubro, una.papel) === llavePapel(papel.rubro, papel.nombre);
    const otro = una.compu === entrega.compu && una.id !== entrega.id && !una.nota;
    return esSuyo && otro;
  });

function leer(suyo: EnLaCopia): Leido {
  const { abrir, copia, entrega } = suyo;
  const otros = otrosDe(suyo);
  const fuentes = fuentesDeLaCopia(entrega.fuentes);
  return {
    entrega: entrega.archivo,
    demas: otros.map(({ archivo }) => archivo),
    sinAprobar: [],
    fuentes,
    donde: {
      clave: claveDeLaCopia(entrega),
      papel: abrir,
      fuente: i => varemo.abrirLigaDeFuente(fuentes[i]!.liga!),
      anexo: (_, i) => abrirOPedir(otros[i]!, copia),
      notaFuentes: notaDeLasFuentes(fuentes),
      sinCopia: null,
      nota: null,
    },
    pendientes: abiertosDe(suyo),
    cambio: null,
    revisado: entrega.leCambiaron,
    noPuede: yaCerrada() ? YA_SE_CERRO : null,
    vio: {},
    quien: visor?.correcciones?.yo?.nombre ?? '',
  };
}

function comoAprobado(dicho: Mandado): Aprobado {
  if ('confirmar' in dicho) return dicho;
  if ('yaVa' in dicho) return { error: YA_VA };
  if ('ok' in dicho) return { ok: true };
  return { error: dicho.error, ...(dicho.otra_version && { otraVersion: true }) };
}

const laLleva = ({ quien = '' }) => quien && `La lleva ${quien}`;

function enLaCopia(suyo: EnLaCopia): Origen {
  const { papel, entrega, copia } = suyo;
  const { nombre, corrida } = papel;
  const objeto = { rubro: String(papel.rubro), papel: nombre };
  const lleva = {
    copia,
    compu: entrega.compu,
    objeto,
    papelId: entrega.id,
    vio: {
      corrida: corrida ? String(corrida) : null,
      ...(entrega.nota && { entrega: entrega.huella }),
    },
  };
  const { quien } = conSuCompu(soloVer, entrega.compu);
  const esElEncargado = soloVer?.papel === 'encargado';
  const aQuien = esElEncargado ? COMO_PENDIENTE : AL_ENCARGADO;
  let comoSalio = '';
  return {
    donde: laLleva({ quien }),
    laLlevan: soloVer?.compus.map(laLleva) ?? [],
    titulo: `Revisar “${nombre}” a distancia`,
    leer: () => leer(suyo),
    // De los demás del rubro se encarga quien la lleva.
    pendientes: ({ pendientes }) => ({
      suyos: esDeLaQueSeVe(entrega)
        ? pendientesDeAqui(pendientes, '').suyos
        : enSuCompu(suyo).map(deOtraALaVista),
      demas: [],
    }),
    ayuda: '',
    comoFunciona: COMO_FUNCIONA,
    conCuenta: true,
    enEstePanel: esDeLaQueSeVe(entrega),
    aqui: false,
    mejorar: null,
    campo: `Nota de tu revisión (si quieres): ${esElEncargado ? 'queda' : 'le llega al encargado'} como pendiente`,
    rotulo: () => 'Aprobar a distancia',
    sinEntrar: {
      titulo: 'Sus respuestas todavía no entran a este papel',
      texto: ids =>
        `Ya se contestó ${ids}, y la compu que la lleva todavía no lo aplica. Si lo apruebas ahora, se aprueba sin eso.`,
    },
    comoSigue: () => comoSigueEnElPanel(papel),
    aprobar: async ({ nota, confirmado, pendientes, sinAbrir, sinFuentes }) =>
      comoAprobado(
        await decidirDistancia({
          ...lleva,
          tipo: 'aprobar',
          titulo: `Aprobar “${nombre}”`,
          nota,
          confirmado,
          sinFuentes,
          abierta: !sinAbrir,
          vio: { ...lleva.vio, pendientes },
        }),
      ),
    siguiente: () => siguienteADistancia(papel, comoSalio !== '', revisarElSiguiente),
    pedirCambio: {
      explica: `¿Qué hay que cambiar? ${aQuien}`,
      yaSalio: () => `${comoSalio} ${aQuien}`,
      async mandar(nota) {
        const dicho = await decidirDistancia({
          ...lleva,
          tipo: 'cambio_papel',
          titulo: `Pedir un cambio en “${nombre}”`,
          nota: nota.replace(/\s+/g, ' ').trim(),
        });
        if ('ok' in dicho) comoSalio = loMandado(dicho);
        return comoAprobado(dicho);
      },
    },
  };
}

/** Ya se puede leer: la hoja pasa a él. */
const revisarElSiguiente: Parameters<typeof siguienteADistancia>[2] = (
  boton,
  papel,
  entrega,
  pedido,
) => {
  const copia = copiaALaVista();
  const suyo = copia && enLaCopia({ papel, entrega, copia, abrir: comoSeAbre(entrega, pedido) });
  if (suyo) return abrirDesdeBoton(boton, papel, suyo);
};

/** Contesta por qué no se pudo. */
export async function abrirAprobarDistancia(
  papel: PapelDeCopia,
  entrega: EntregaDeCopia,
  abrir: EnLaCopia['abrir'],
): Promise<string | null> {
  const copia = copiaALaVista();
  if (!copia) return SIN_COPIA;
  // La que se pidió ya se abrió en su lista: si no, «Revisar» no sale.
  if (!entrega.nota) anotarAbierta(entrega);
  return abrirRevision(papel, enLaCopia({ papel, entrega, abrir, copia }));
}
