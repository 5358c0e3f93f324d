// El socio que firma decide si la auditoría lleva revisión de calidad, y con quién.
import { opcionesSimples } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { siEsCorta } from '../../piezas/renderer/caja.ts';
import type { SocioElegible } from '../comun/elegibles.ts';
import { quienesNoPueden } from '../comun/palabras.ts';
import { LARGO } from '../comun/puente.ts';
import type { QualityReviewView } from '../comun/ver.ts';
import { cajaCalidad } from './caja.ts';
import { mandarCalidad } from './mandar.ts';

const LLEVA = '¿Lleva revisión de calidad?';
const OPCIONES = [
  { valor: 'si', texto: 'Lleva revisión' },
  { valor: 'no', texto: 'No lleva' },
] as const;
const SIN_RAZON = 'Escribe tu razón, en una línea.';
const SIN_SOCIOS = 'No se pudo saber quiénes son socios del despacho.';

/** Quién la revisa, de los socios que pueden. El de la decisión sigue escogido aunque ya no se ofrezca. */
function elegirRevisor({ decision, excluye }: QualityReviewView) {
  const caja = con(
    nodo('div', 'calidad-revisores'),
    nodo('p', 'nota', 'Trayendo a los socios del despacho…'),
  );
  let escogido = () => decision?.revisor?.personaId ?? null;

  function pintar(socios: readonly SocioElegible[], error: string | null) {
    const pueden = socios.filter(({ puede }) => puede);
    const antes = escogido();
    const riel =
      pueden.length > 0 &&
      opcionesSimples(
        'Quién la revisa',
        pueden.map(({ id, nombre }) => ({ valor: id, texto: nombre })),
        antes,
        () => {
          escogido = () => (riel ? riel.valor() : null);
        },
      );
    const nota = error ?? quienesNoPueden(socios);
    caja.replaceChildren(nodo('p', 'nota', 'Quién la revisa:'));
    con(caja, riel, nota && nodo('p', 'nota chica', nota));
  }
  async function traer() {
    const dicho = await varemo.calidadSocios(excluye).catch(() => ({ error: SIN_SOCIOS }));
    if ('error' in dicho) pintar([], dicho.error);
    else pintar(dicho.lista, null);
  }
  void traer();
  return { caja, valor: () => escogido() };
}

export function decidir(calidad: QualityReviewView, fila: HTMLElement, botones: HTMLElement): void {
  const { situacion, decision } = calidad;
  const revisor = elegirRevisor(calidad);
  const alElegir = (): void => ponerOculto(revisor.caja, riel.valor() !== 'si');
  const escogida = situacion === 'por_decidir' || !decision ? null : decision.lleva ? 'si' : 'no';
  const riel = opcionesSimples(LLEVA, OPCIONES, escogida, alElegir);
  alElegir();

  function loQueFalta(escrito: string): string | null {
    const lleva = riel.valor();
    if (!lleva) return 'Elige si lleva revisión de calidad o no.';
    if (lleva === 'si' && !revisor.valor()) return 'Elige quién la revisa.';
    return siEsCorta(12, SIN_RAZON)(escrito);
  }
  cajaCalidad(fila, botones, {
    donde: 'revision',
    pregunta: LLEVA,
    texto:
      'Queda con tu nombre y tu razón. Si lleva, el informe no se fecha hasta que el revisor diga que terminó; si no, igual queda tu razón, sobre todo si Varemo la proponía.',
    campo: 'Tu razón, en una línea: por qué lleva, o por qué no',
    boton: 'Guardar la decisión',
    largo: LARGO.razon,
    partes: [riel, revisor.caja],
    falta: loQueFalta,
    vio: suya => suya,
    alMandar(razon, en) {
      const lleva = riel.valor() ?? 'no';
      const quien = lleva === 'si' ? revisor.valor() : null;
      return mandarCalidad('calidad_decidir', { lleva, revisor: quien, razon }, en);
    },
  });
}
