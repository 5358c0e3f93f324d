// El socio que firma decide si la auditoría lleva revisión de calidad, y con quién.
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { opcionesSimples } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { hayBorrador } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { llaveDeLoEscrito, siEsCorta } from '../../piezas/renderer/caja.ts';
import { quienesNoPueden } from '../comun/palabras.ts';
import { LARGO } from '../comun/puente.ts';
import type { QualityReviewView } from '../comun/ver.ts';
import { cajaCalidad } from './caja.ts';
import { elegirSocio, nombrarDeFuera } from './elegir.ts';
import { mandarCalidad } from './mandar.ts';

const LLEVA = '¿Lleva revisión de calidad?';
const OPCIONES = [
  { valor: 'si', texto: 'Lleva revisión' },
  { valor: 'no', texto: 'No lleva' },
] as const;
const SIN_RAZON = 'Escribe tu razón, en una línea.';

export function decidir(calidad: QualityReviewView, fila: HTMLElement, botones: HTMLElement): void {
  const { situacion, excluye } = calidad;
  // La razón que se quedó sin mandar pudo ser para decidir otra cosa: con ella se escoge otra vez.
  const decision = hayBorrador(llaveDeLoEscrito(LLEVA)) ? null : calidad.decision;
  const antes = decision?.revisor;
  const revisor = sinDespacho()
    ? nombrarDeFuera(antes?.nombre ?? '')
    : elegirSocio('Quién la revisa', excluye, antes?.personaId ?? null, quienesNoPueden);
  const alElegir = (): void => ponerOculto(revisor.caja, riel.valor() !== 'si');
  const escogida = situacion === 'por_decidir' || !decision ? null : decision.lleva ? 'si' : 'no';
  const riel = opcionesSimples(LLEVA, OPCIONES, escogida, alElegir, false);
  alElegir();

  function loQueFalta(escrito: string): string | null {
    const lleva = riel.valor();
    if (!lleva) return 'Elige si lleva revisión de calidad o no.';
    if (lleva === 'si' && !revisor.valor())
      return sinDespacho() ? 'Escribe quién la revisa.' : 'Elige quién la revisa.';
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
