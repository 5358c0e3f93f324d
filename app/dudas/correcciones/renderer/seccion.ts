// «Lo que chocó con un aviso»: lo que espera la respuesta de la persona, lo que espera a quien decide y lo
// que el socio revisa antes de firmar.

import { type DecisionRight, decideEsta } from '../../../cimientos/nube/comun/decide.ts';
import { decirAqui } from '../../../cimientos/panel/renderer/aqui.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { enWord } from '../../../cimientos/panel/renderer/en_word.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { botonQueArma } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  ponerCuenta,
  ponerTextoCortable,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { copiarCarta, ponerCarta } from '../../cliente/renderer/carta.ts';
import {
  alQueEsperan,
  aQuienEsperan,
  avisoDeLoQueEspera,
  avisoSinDespacho,
} from '../comun/palabras.ts';
import type { CorrectionsView, PartnerListItem } from '../comun/panel.ts';
import { yaLaDecidio } from './de_copia.ts';
import { filaEspera } from './fila.ts';
import { avisosPorContestar, pintarTarjetas } from './tarjetas.ts';

const AVISO = 'aviso-socio';
const COMO_ENCARGADO =
  'Lo de todos los días lo decides tú, como encargado: platícalo y confírmalo con tu razón, desde tu cuenta.';
const LO_DIARIO = 'Lo de todos los días lo decide el encargado o el socio.';
const DE_LA_PRUEBA = 'Espera la prueba del cliente';
const siLlega = (deUnPapel: boolean): string =>
  `Si llega y lo prueba, entra con su fundamento${deUnPapel ? '; si deja fuera un papel, la decide el socio con ella' : ''}. Mientras, no se aplica; lo demás sigue.`;
const LO_DECIDE_EL_ENCARGADO =
  'Lo insistió alguien sin fundamento: no se aplica hasta que lo platique y lo decida el encargado o el socio, desde su cuenta. Lo demás sigue.';

const aviso = { texto: nodo('p'), ver: boton('boton-vidrio ver', 'Verlo', irADecidir) };

export function irADecidir(): void {
  irASeccion('#lista-sostenido');
  llevarA($('#sostenido-espera'));
}

/** Lo de todos los días espera también al encargado; mientras no se sepa quién la firma, él tampoco lo decide. */
const alEncargado = (decide: DecisionRight, una: PartnerListItem): boolean =>
  !decide.puede && decideEsta(decide, true, una);

/** Lo que espera a quien decide no se olvida: se dice arriba. Lo del cliente no espera a nadie de aquí. */
function pintarAviso(correcciones: CorrectionsView | null): void {
  const { decide, esEncargado = false, esperaSocio = [] } = correcciones ?? {};
  // En una copia, a quien decide ya se lo dice «Lo que espera de ti».
  const aqui = soloVer && decide?.puede ? [] : esperaSocio;
  const todas = aqui.filter(una => !una.esperaPrueba && !yaLaDecidio(una));
  const suyas = todas.filter(una => decide && decideEsta(decide, esEncargado, una));
  const decideAqui = suyas.length > 0;
  const dichas = decideAqui ? suyas : todas;
  ponerOculto($(`#${AVISO}`)!, dichas.length === 0);
  if (dichas.length === 0) return;
  const diarias = dichas.filter(una => decide && alEncargado(decide, una));
  if (!aviso.texto.isConnected)
    armarAviso(AVISO, 'firma', '', aviso.texto, con(nodo('div', 'aviso-botones'), aviso.ver));
  const { titulo, texto } =
    decide?.caso === 'sin_nube'
      ? avisoSinDespacho(dichas.length)
      : avisoDeLoQueEspera(dichas.length, aQuienEsperan(dichas.length, diarias.length), decideAqui);
  ponerTexto(aviso.texto, texto);
  ponerTexto(aviso.ver, decideAqui ? 'Decidir' : 'Verlo');
  cabezaAviso(AVISO, { titulo });
}

function pintarEspera({ esperaSocio, decide, esEncargado }: CorrectionsView): boolean {
  const como = decide.puede ? ('socio' as const) : ('encargado' as const);
  const filas = esperaSocio.map(una => ({
    una,
    como: !yaCerrada() && decideEsta(decide, esEncargado, una) ? como : null,
    sola: decide.caso === 'sin_nube' && !una.esperaPrueba && !yaCerrada(),
    ya: yaLaDecidio(una),
    alEncargado: alEncargado(decide, una),
  }));
  // La que espera al cliente no espera a nadie de aquí.
  const porDecidir = filas.filter(({ una }) => !una.esperaPrueba);
  const lasDecide = como === 'encargado' && porDecidir.some(fila => fila.como);
  const deOtro = !lasDecide || porDecidir.some(fila => !fila.como);
  const diarias = porDecidir.filter(fila => fila.alEncargado);
  const aQuien = aQuienEsperan(porDecidir.length, diarias.length);
  const loDecide = aQuien === 'encargado' && decide.nota ? LO_DECIDE_EL_ENCARGADO : decide.nota;
  const loDiario = aQuien === 'los dos' && LO_DIARIO;
  const nota = [deOtro && loDecide, lasDecide ? COMO_ENCARGADO : loDiario]
    .filter(Boolean)
    .join(' ');
  const [titulo, dice] =
    porDecidir.length > 0
      ? [decide.caso === 'sin_nube' ? 'Sin fundamento' : `Espera ${alQueEsperan(aQuien)}`, nota]
      : [DE_LA_PRUEBA, siLlega(esperaSocio.some(una => una.saca))];
  ponerTexto($('#sostenido-espera > .parte-titulo')!, titulo);
  ponerTextoCortable($('#sostenido-espera-nota'), dice);
  return ponerFilas($('#sostenido-filas')!, filas, { clave: f => f.una.id, fila: filaEspera });
}

export const pintores: readonly Pintor[] = [
  {
    de: ['correcciones', 'preguntas', 'fechas'],
    pintar({ trabajo, ejercicio, correcciones, preguntas }) {
      const avisos = avisosPorContestar(preguntas, ejercicio);
      const socio = correcciones?.socio ?? [];
      const hay = avisos.length + socio.length > 0;
      ponerCuenta($('#cuenta-sostenido'), socio.length || avisos.length, hay ? 'warn' : '');
      // Con el legajo cerrado ya no se decide: sólo se lee.
      pintarAviso(yaCerrada() ? null : correcciones);
      pintarSeccion('#lista-sostenido', hay, () => {
        pintarTarjetas(trabajo, avisos);
        // Sin lo de esta auditoría, lo de la anterior no se queda a la vista.
        ponerOculto($('#sostenido-espera')!, !correcciones?.esperaSocio.length);
        ponerOculto($('#sostenido-socio')!, socio.length === 0);
        ponerCuenta($('#cuenta-sostenido-socio'), socio.length);
        if (!correcciones) return true;
        const cambio = pintarEspera(correcciones);
        const otra = ponerCarta(
          $('#sostenido-carta')!,
          correcciones.socioMarkdown,
          'carta-sostenido',
        );
        return cambio || otra;
      });
    },
  },
];

const mensaje = () => $('#sostenido-mensaje')!;

/** Siempre la lista entera, aunque en la pantalla esté cortada. */
async function copiar(): Promise<void> {
  const si = await copiarCarta(visor?.correcciones?.socioMarkdown ?? '');
  decirAqui(mensaje())(si ? 'Copiado.' : 'No se pudo copiar.', { falla: !si });
}

async function aWord(): Promise<void> {
  const en = enEsta();
  await enWord(mensaje(), () => varemo.socioWord(en), {
    nombre: 'Lo que se sostuvo contra un aviso',
    texto: visor?.correcciones?.socioMarkdown,
  });
}

/** Lo que el socio revisa de una vez: su carta y cómo llevársela. */
export function iniciarCorrecciones(): void {
  const carta = nodo('div', 'carta cliente-carta tal-cual');
  carta.id = 'sostenido-carta';
  const dice = nodo('p', 'mensaje-campo');
  dice.id = 'sostenido-mensaje';
  dice.role = 'status';
  const botones = con(
    nodo('div', 'bloque-botones'),
    boton('boton-vidrio ver', 'Copiar', copiar),
    botonQueArma('boton-vidrio ver', 'En Word', aWord),
  );
  $('#cuerpo-sostenido-socio')!.append(botones, dice, carta);
}
