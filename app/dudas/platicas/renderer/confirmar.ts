// La caja donde la persona confirma lo que concluyó la plática. Se anota justo lo que enseña; lo que el
// asistente proponga después espera al final de su turno.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { miNombre, soyYo } from '../../../cimientos/panel/renderer/en_esta.ts';
import { alPintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  type ConBorrador,
  conBorrador,
} from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { $, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { esRazon } from '../../../cimientos/preguntas/comun/porque.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { quienLoDecide } from '../../pendientes/renderer/responder.ts';
import { claseDe, quienLaDecide } from '../comun/asunto.ts';
import { comoSePregunta, type Frase, faltaLaRazon, siYaQuedo } from '../comun/palabras.ts';
import { laQueVa, type PorConfirmar, sinLaContestada } from '../comun/propuestas.ts';
import { anotar, type Confirmada, yaContestaron } from './anotar.ts';
import { aclarando, alCambiarPlatica, type Platica } from './estado.ts';
import { irAlFinal } from './mensajes.ts';
import { vecinos } from './vecinos.ts';

/** Lo que la caja enseña. */
let caja: Pick<Confirmada, 'esta' | 'propuesta' | 'vista'> | null = null;
let borrador: ConBorrador;
/** Las pláticas de las que algo se está anotando: aunque la persona ya esté en otra. */
const anotando = new Set<string | null>();
const seAnota = ({ id }: Platica): boolean => anotando.has(id);

const forma = () => $('#platica-confirmar')!;
const razon = () => $<HTMLTextAreaElement>('#platica-razon')!;
const quien = () => $<HTMLInputElement>('#platica-quien')!;

/** Quien decide una corrección entra con su cuenta: no se nombra. */
const decide = ({ asunto }: Platica) => ['decide', 'distancia'].includes(claseDe(asunto));

/** La razón es de lo que se decide y de cómo: la de no autorizar no sirve para autorizar. */
function llaveRazonPlatica(): string | null {
  if (!caja) return null;
  const { esta, propuesta } = caja;
  const { asunto, trabajo, de } = esta;
  const que =
    'papel' in asunto
      ? `${asunto.papel.rubro}|${asunto.papel.nombre}`
      : 'pendiente' in asunto
        ? asunto.pendiente.id
        : asunto.correccion.id;
  const como = propuesta.de === 'correccion' ? propuesta.resultado : propuesta.de;
  return llaveDe('razon', trabajo, ...de, que, como);
}

function sobreQue({ asunto }: Platica): string {
  if ('pendiente' in asunto) return asunto.pendiente.id;
  return 'correccion' in asunto ? (asunto.correccion.que ?? '') : '';
}

function decir(texto: string, falla = false): void {
  const mensaje = $('#platica-mensaje')!;
  ponerTexto(mensaje, texto);
  mensaje.classList.toggle('es-error', falla);
}

const ponerFrase = (elemento: HTMLElement, frase: Frase): void =>
  elemento.replaceChildren(
    ...frase.map(parte => (typeof parte === 'string' ? parte : talCual(parte.cual))),
  );

function pintar(): void {
  if (!caja) return;
  const { esta, propuesta, vista } = caja;
  const { asunto } = esta;
  const dice = comoSePregunta(propuesta, sobreQue(esta), {
    ...('correccion' in asunto && asunto.correccion),
    decide: quienLaDecide(asunto, sinDespacho()),
    ya: vista,
    suya: miNombre() !== '' && soyYo(vista?.quien),
    informa: 'pendiente' in asunto && quienLoDecide(asunto.pendiente) !== null,
  });
  ponerFrase($('#platica-pregunta')!, dice.pregunta);
  ponerFrase($('#platica-aviso')!, dice.aviso ?? []);
  ponerOculto($('#platica-aviso')!, dice.aviso === null);
  ponerOculto(razon(), dice.razon === null);
  razon().placeholder = dice.razon ?? '';
  ponerTexto($('#platica-si')!, dice.si);
  const aDistancia = claseDe(esta.asunto) === 'distancia';
  ponerOculto($('#platica-celular')!, !aDistancia || !vecinos.conCelular?.());
}

/** Lo que la persona lleva de su siguiente mensaje no acaba en la razón. */
const estaEscribiendo = (): boolean =>
  $('#aclaracion-texto')!.matches(':focus:not(:placeholder-shown)');

function preguntar(esta: Platica, propuesta: PorConfirmar): void {
  // Lo que ya se está leyendo o anotando no se mueve.
  if (seAnota(esta) || caja?.propuesta === propuesta) return;
  caja = { esta, propuesta, vista: yaContestaron(esta) };
  pintar();
  ponerOculto(quien(), miNombre() !== '' || decide(esta));
  decir('');
  if (!razon().hidden) borrador.traer($('#platica-mensaje'));
  ponerOculto(forma(), false);
  irAlFinal();
  if (!razon().hidden && !estaEscribiendo()) razon().focus();
}

export function preguntarSiYaQuedo(): void {
  ponerFrase($('#aclaracion-quedo')!, siYaQuedo(aclarando?.propuestas ?? []));
  ponerOculto($('#aclaracion-pregunta')!, false);
}

/** Acabó un turno: se pregunta lo que haya quedado por confirmar. */
export function preguntarLoPropuesto(esta: Platica): void {
  const propuesta = laQueVa(esta.propuestas);
  if (propuesta?.de === 'anotada') preguntarSiYaQuedo();
  else if (propuesta && !(propuesta.de === 'pendiente' && yaCerrada())) preguntar(esta, propuesta);
}

function soltar(): void {
  caja = null;
  ponerOculto(forma(), true);
}

function seguirPlaticando(): void {
  if (!caja || seAnota(caja.esta)) return;
  const { esta, propuesta } = caja;
  // La respuesta a un pendiente se vuelve a ofrecer al acabar el siguiente turno.
  if (propuesta.de !== 'pendiente') esta.propuestas = sinLaContestada(esta.propuestas, propuesta);
  soltar();
  $('#aclaracion-texto')!.focus();
}

/** Con quién y con qué razón, o null si falta algo: la caja dice qué. */
function conQue(
  { esta }: { esta: Platica },
  enElCelular: boolean,
): Pick<Confirmada, 'quien' | 'razon'> | null {
  const nombre = decide(esta) ? '' : miNombre() || quien().value.trim();
  if (!nombre && !decide(esta)) {
    ponerOculto(quien(), false);
    decir('Escribe tu nombre: queda quién lo contestó.', true);
    quien().focus();
    return null;
  }
  const suya = razon().hidden ? '' : razon().value.replace(/\s+/g, ' ').trim();
  // La que se confirma en el celular se puede escribir allá.
  if (!razon().hidden && !esRazon(suya) && !(enElCelular && suya === '')) {
    decir(faltaLaRazon(decide(esta), quienLaDecide(esta.asunto, sinDespacho())), true);
    razon().focus();
    return null;
  }
  return { quien: nombre, razon: suya };
}

async function confirmar(cerrarHoja: () => void, enElCelular = false): Promise<void> {
  if (!caja || seAnota(caja.esta)) return;
  const suya = caja;
  const dado = conQue(suya, enElCelular);
  if (!dado) return;
  if (dado.quien) almacen.setItem('varemo-quien', dado.quien);
  const llave = llaveRazonPlatica();
  const { esta } = suya;
  const { id } = esta;
  anotando.add(id);
  const siYaSeFue = paraDecirDespues();
  decir('');
  try {
    const acabo = await anotar({ ...suya, ...dado, borrador: enElCelular });
    borrador.quitar(llave);
    if (caja === suya) soltar();
    if (!acabo) {
      anotando.delete(id);
      // Si todavía contesta, se pregunta al acabar.
      if (aclarando === esta && !esta.ocupada) preguntarLoPropuesto(esta);
      return;
    }
    // La de una copia ya se fue con lo que se decidió.
    if (esta.id && claseDe(esta.asunto) !== 'distancia')
      await varemo.limpiarAclaracion(esta.id, esta.trabajo).catch(() => null);
    if (aclarando === esta) cerrarHoja();
  } catch (falla) {
    const { paraLaPersona = '' } = falla as { paraLaPersona?: string };
    if (caja === suya) decir(paraLaPersona, true);
    else siYaSeFue(`Lo que se concluyó en la plática no se anotó. ${paraLaPersona}`);
  } finally {
    anotando.delete(id);
  }
}

export function iniciarConfirmar(cerrarHoja: () => void): void {
  borrador = conBorrador(razon(), llaveRazonPlatica);
  alCambiarPlatica(soltar);
  $('#platica-no')!.addEventListener('click', seguirPlaticando);
  $('#platica-celular')!.addEventListener('click', () => void confirmar(cerrarHoja, true));
  forma().addEventListener('submit', suceso => {
    suceso.preventDefault();
    void confirmar(cerrarHoja);
  });
  // Otra pantalla pudo contestar mientras tanto: se lee antes de cambiarlo.
  alPintarVisor(ahora => {
    if (!caja || seAnota(caja.esta) || ahora?.trabajo !== caja.esta.trabajo) return;
    const vista = yaContestaron(caja.esta);
    if (vista?.fecha === caja.vista?.fecha) return;
    caja = { ...caja, vista };
    pintar();
  });
}
