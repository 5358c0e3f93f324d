// Otro socio la firma desde ahora, con la razón de quien lo pone: quien la firmaba se ausenta, o no era él.
import { SIN_DESPACHO } from '../../../../cimientos/nube/comun/derechos.ts';
import { NOMBRE_TITULAR } from '../../../../cimientos/nube/comun/palabras.ts';
import { soloVer } from '../../../../cimientos/panel/renderer/copia.ts';
import { poneQuienFirma, sinDespacho } from '../../../../cimientos/panel/renderer/en_equipo.ts';
import { boton } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { siEsCorta } from '../../../piezas/renderer/caja.ts';
import { botonLaFirmoYo } from '../../../piezas/renderer/la_firmo_yo.ts';
import { siEsSuRevisor } from '../../comun/tarjetas/quien.ts';
import type { QualityReviewView } from '../../comun/ver.ts';
import { cajaCalidad } from '../caja.ts';
import { elegirSocio } from '../elegir.ts';

const SIN_OTRO = 'No hay otro socio en el despacho.';

function ponerOtro(calidad: QualityReviewView, fila: HTMLElement, botones: HTMLElement): void {
  const { personaId, nombre } = calidad.socioFirma!;
  const socio = elegirSocio('Quién la firma ahora', { firma: personaId }, null, todos =>
    todos.some(({ puede }) => puede) ? '' : SIN_OTRO,
  );
  cajaCalidad(fila, botones, {
    donde: 'equipo',
    pregunta: '¿La firma otro socio?',
    texto: `Desde ese momento decide en ella el socio que elijas, y ya no ${nombre || NOMBRE_TITULAR}. Queda en su alta, con tu razón.${siEsSuRevisor(calidad)}`,
    campo: 'Por qué cambia, en una línea',
    boton: 'Ponerlo',
    largo: 600,
    partes: [socio.caja],
    falta: escrito =>
      socio.valor()
        ? siEsCorta(12, 'Escribe por qué cambia, en una línea.')(escrito)
        : 'Elige quién la firma ahora.',
    vio: ({ equipo }) => equipo,
    async alMandar(razon, { trabajo }) {
      const dicho = await varemo.ponerSocioFirma({ persona: socio.valor()!, trabajo, razon });
      if ('error' in dicho) return dicho;
      return { mensaje: `Listo: ahora la firma ${dicho.socio.nombre || NOMBRE_TITULAR}.` };
    },
  });
}

const esSuya = ({ socioFirma }: QualityReviewView) => socioFirma?.personaId === SIN_DESPACHO;

/** Con muchos años firmándola se cambia en su propia tarjeta; quien trabaja por su cuenta no tiene a quién poner. */
export const botonQuienFirma = (
  calidad: QualityReviewView,
  fila: HTMLElement,
  botones: HTMLElement,
): HTMLElement | false =>
  !soloVer &&
  !calidad.fechado &&
  calidad.socioFirma !== null &&
  poneQuienFirma() &&
  (sinDespacho()
    ? esSuya(calidad) && botonLaFirmoYo('boton-vidrio', 'Corregir tu nombre', fila, botones)
    : !calidad.familiaridad?.aviso &&
      boton('boton-vidrio', 'Cambiar quién firma', () => ponerOtro(calidad, fila, botones)));
