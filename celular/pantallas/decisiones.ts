// Lo que esta persona decidió a distancia, y en qué va cada cosa.

import { $, type Quiza } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { esRazon } from '../../app/cimientos/preguntas/comun/porque.ts';
import { citado } from '../../app/cimientos/texto/comun/comillas.ts';
import { conMayuscula } from '../../app/cimientos/texto/comun/fecha.ts';
import { nombresDeHoy } from '../../app/distancia/copias/comun/nombres.ts';
import { paraLaLista } from '../../app/distancia/decisiones/comun/lista.ts';
import type { MiDecision, MisDecisiones } from '../copia/registros.ts';
import { donde, mostrar } from '../marco/pantallas.ts';
import { fila, preguntarEn, principal, retira, segundo, vacio } from '../marco/piezas.ts';
import { ahora, ahoraEnTexto } from '../marco/reloj.ts';
import { abrirHoja, recomendado, yaSalio } from './decidir.ts';
import { decididas, elOrigen, memoria } from './memoria.ts';

/** Cómo va desde ahora, mientras la nube lo dice. */
function anotar(una: MiDecision): void {
  // Matches by id, so the older entry of this same decision is dropped from both lists before its
  // new form goes in.
  const esOtra = ({ id }: MiDecision) => id !== una.id;
  // Without this, the state it had in memoria.recien would remain next to the newer one written
  // into mias.
  memoria.recien = memoria.recien.filter(esOtra);
  const demas = (memoria.mias?.decisiones ?? []).filter(esOtra);
  // Changes memory only, without painting. The updated decision goes first, and the spread keeps
  // whatever else mias carries, such as sinRed or error; it also works while mias is still unset.
  memoria.mias = { ...memoria.mias, decisiones: [una, ...demas] };
}

/** Con lo que se platicó a la vista, y la razón de quien decide. */
export function confirmarLoPlaticado(una: MiDecision): void {
  const { contenido, en_linea, quien } = una;
  const platica = contenido?.platica?.argumento;
  // Just these two kinds of decision open a field for a reason; the others are confirmed with no
  // text to write.
  const conRazon = una.tipo === 'autorizar' || una.tipo === 'no_autorizar';
  // A decision without vio falls back to an empty object, so que and aviso are undefined and their
  // lines in the sheet are skipped.
  const { aviso, que } = (contenido?.vio ?? {}) as { aviso?: string; que?: string };
  const razonDeAntes = contenido?.razon;
  abrirHoja({
    de: { empresa: una.auditoria ?? '', ejercicio: una.ejercicio },
    si: 'Confirmarlo',
    titulo: una.titulo || 'Confirmar lo platicado',
    cuerpo: [
      que && recomendado(que, 'Lo que se pide: '),
      aviso && recomendado(aviso, 'El aviso: '),
      platica
        ? 'Así concluyó tu plática, en tu compu:'
        : 'Es como concluyó tu plática, en tu compu.',
      platica && recomendado(platica, ''),
      razonDeAntes && recomendado(razonDeAntes, 'Tu razón: '),
    ],
    ...(conRazon && {
      campo: {
        deQue: una.id,
        etiqueta: razonDeAntes
          ? 'Otra razón (si quieres cambiarla)'
          : 'Tu razón, a la vista del aviso y de la evidencia',
        falta: 'Escribe tu razón en una línea: por qué lo decides así.',
        // Con una más corta, la compu que la lleva no la aplica.
        sirve: (texto: string) => esRazon(texto) || (texto === '' && Boolean(razonDeAntes)),
      },
    }),
    // A failed confirmation returns its error object untouched and notes nothing, so the decision
    // keeps the state it had.
    async alSi(razon) {
      const dicho = await elOrigen().confirmar(una, razon);
      if ('error' in dicho) return dicho;
      // Quien regresa antes de que la nube conteste no la confirma dos veces.
      anotar({ ...una, estado: dicho.sin_red ? 'por_mandar' : 'por_aplicar' });
      // Not awaited: the sheet gets its closing words at once, and the state just noted holds
      // until the fresh list arrives.
      void traerMias();
      return { listo: yaSalio(quien || 'la compu que la lleva', en_linea, dicho.sin_red) };
    },
  });
}

/** Lo que en la compu se dice de otra manera. */
const DESDE_AQUI: Partial<Record<MiDecision['estado'], string>> = {
  por_mandar: 'Sale sola en cuanto haya señal.',
  por_retirar: 'Se retira sola en cuanto haya señal. Si ya había llegado, puede aplicarse.',
  por_confirmar: 'La platicaste en tu compu y la dejaste para confirmarla aquí.',
};

/**
 * The decision itself, una, is what the actions hand on; suya is the row paraLaLista made from it,
 * with the words to show and the flags that say which buttons apply.
 */
function filaDeDecision(una: MiDecision, suya: ReturnType<typeof paraLaLista>['filas'][number]) {
  const { auditoria, chip, confirmar, cuando, escribio, retirar, titulo, tono } = suya;
  // An error on a decision still to be confirmed has to outrank the fixed text for por_confirmar,
  // which would otherwise hide why it is still there.
  const noSalio = una.estado === 'por_confirmar' && una.error;
  const detalle = noSalio
    ? `No se pudo confirmar: ${una.error}`
    : (DESDE_AQUI[una.estado] ?? suya.detalle);
  // Uses esta, which is declared further down. That works because this runs on a tap, once the row
  // exists.
  const alRetirar = () =>
    preguntarEn(
      esta,
      {
        titulo: '¿Retirar esta decisión?',
        texto: 'No se aplica, y en la compu que la lleva no queda nada de ella.',
        si: 'Retirarla',
        quita: true,
      },
      async () => {
        const dicho = await elOrigen().retirar(una);
        // The failed path waits for the fresh list, so the repaint below shows the current state
        // and not the one the withdrawal was tried from.
        if ('error' in dicho) await traerMias();
        else {
          const retirada = { fecha: ahoraEnTexto() };
          // With no signal the withdrawal is still on its way, so it stays as por_retirar and
          // carries no date; one that got through becomes retirada with the moment it happened.
          anotar({
            ...una,
            ...(dicho.sin_red ? { estado: 'por_retirar' } : { estado: 'retirada', retirada }),
          });
          void traerMias();
        }
        // Con la pregunta abierta no se pinta sola, y ya se contestó.
        pintarDecisiones();
        // Has to come after pintarDecisiones, which rewrites this same notice and would wipe the
        // error at once.
        if ('error' in dicho) avisar(dicho.error);
      },
    );
  const intentarOtraVez = async () => {
    await elOrigen().otraVez(una);
    await traerMias();
  };
  const hace: Quiza<HTMLElement>[] = [
    confirmar && principal('Confirmar', () => confirmarLoPlaticado(una)),
    // Lo que se contó no se retira: se cuenta otra vez.
    retirar && una.contenido && retira('Retirar', alRetirar),
    una.conteo && una.estado === 'no_salio' && segundo('Intentar otra vez', intentarOtraVez),
  ];
  // Whichever of the two is missing is filtered out first, so no loose separator is left.
  const deQue = [auditoria, cuando && conMayuscula(cuando)].filter(Boolean).join(' · ');
  const perdido = escribio && `Escribiste: ${citado(escribio)}`;
  const dice = [deQue, detalle, perdido];
  const esta = fila({ titulo, chip: { tono, texto: chip }, dice, hace });
  return esta;
}

/**
 * An empty text hides the notice, so the same call both shows and clears it.
 */
function avisar(texto: string): void {
  const letrero = $('#decisiones-letrero')!;
  letrero.hidden = !texto;
  letrero.textContent = texto;
}

export function pintarDecisiones(): void {
  const { mias } = memoria;
  // Until something has been loaded the page is left as it is; tenerlas paints again when the data
  // comes.
  if (!mias) return;
  const nombres = nombresDeHoy(memoria.vistas?.vistas ?? []);
  const decisiones = decididas().map(una => ({
    ...una,
    auditoria: nombres.get(una.empresa) ?? una.auditoria,
  }));
  const { filas } = paraLaLista({ decisiones }, ahora());
  // The rows come back without the full decision, so it is recovered by id. The lookup below
  // counts on each row keeping the id of the decision it came from.
  const deCada = new Map(decisiones.map(una => [una.id, una]));
  // Lo que espera que la persona haga algo, antes que lo que sólo va en camino.
  const enOrden = [...filas.filter(una => una.confirmar), ...filas.filter(una => !una.confirmar)];
  // Lack of signal goes before an error, and with neither the empty text clears whatever notice
  // was there.
  avisar(mias.sinRed ? 'Sin señal: así iban la última vez.' : (mias.error ?? ''));
  const nada = 'Lo que apruebes o decidas desde aquí sale en esta lista, con en qué va.';
  // Replaces the whole list, so painting twice does not repeat rows. It also takes away any
  // question open inside a row.
  $('#decisiones-lista')!.replaceChildren(
    ...(enOrden.length > 0
      ? enOrden.map(suya => filaDeDecision(deCada.get(suya.id)!, suya))
      : [vacio(nada)]),
  );
}

/**
 * The data is stored in any case. Painting is skipped on another screen or while a row has its
 * question open, because the repaint would remove it before it is answered.
 */
function tenerlas(mias: MisDecisiones): void {
  memoria.mias = mias;
  if (donde() === 'decisiones' && !$('#decisiones-lista .pregunta-antes')) pintarDecisiones();
}

/**
 * Remembers whom it asked: if memoria.origen changed during the wait, the answer belongs to the
 * earlier one and is dropped.
 */
export async function traerMias(): Promise<void> {
  const origen = elOrigen();
  const mias = await origen.mias();
  if (memoria.origen === origen) tenerlas(mias);
}

/** Con poca señal la nube tarda en contestar: mientras, sale también lo que se acaba de contar. */
async function sumarLoDeAqui(): Promise<void> {
  const origen = elOrigen();
  const { decisiones } = await origen.miasGuardadas();
  if (memoria.origen !== origen) return;
  // Read after the wait, so it includes what was noted in the meantime.
  const antes = memoria.mias?.decisiones ?? [];
  // Adds just the ids not yet listed, leaving the entry in memory as it is: with a and b saved and
  // b already listed, only a is added, in front.
  const nuevas = decisiones.filter(({ id }) => !antes.some(una => una.id === id));
  tenerlas({ ...memoria.mias, decisiones: [...nuevas, ...antes] });
}

/**
 * The screen has to change first, since tenerlas paints only when donde() says decisiones. Then it
 * goes from quickest to slowest: what is in memory, what is saved here, and what the cloud
 * answers.
 */
export async function verDecisiones(): Promise<void> {
  mostrar('decisiones');
  pintarDecisiones();
  await sumarLoDeAqui();
  await traerMias();
}
