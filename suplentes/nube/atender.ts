// Lo que se contesta a un pedido, ya leído: de quién es el acceso con el que viene y qué ruta le toca.
import { type Despacho, huellaDeSecreto, type Persona } from './datos.ts';
import { esTitular, sinTitular } from './despacho/papel.ts';
import { anotarRelevos, cargosDe } from './despacho/relevos.ts';
import { quienDelCelular } from './distancia/celulares.ts';
import { fechaDe, type Pedido, rechazar } from './pedido.ts';
import { ABIERTAS, AUN_SIN_ACCESO, RUTAS } from './rutas.ts';

export interface Leido extends Omit<Pedido, 'persona'> {
  /** «GET /v1/cuenta». */
  ruta: string;
}

/** De quién es el acceso, y su compu queda anotada. */
function reconocer({ despacho, acceso: dicho, compu, ahora, ruta }: Leido): Persona {
  const acceso = huellaDeSecreto(dicho ?? '');
  const suyo = Object.hasOwn(despacho.accesos, acceso) ? despacho.accesos[acceso] : null;
  const persona = suyo && despacho.personas.find(({ id }) => id === suyo.de);
  if (!persona) return rechazar(401, 'No se reconoce ese acceso.');
  const conocida = despacho.compus[compu ?? ''];
  const esDeOtra = conocida !== undefined && conocida.de !== persona.id;
  if (ruta === AUN_SIN_ACCESO && !esDeOtra && !sigue(despacho, acceso, compu)) return persona;
  if (persona.baja) return rechazar(401, `Se quitó tu acceso el ${persona.baja}.`);
  // Al titular nadie de su despacho lo puede invitar.
  const solo = sinTitular(despacho) ? 'titular_sin_compus' : 'titular_con_otra';
  const razon = esTitular(despacho, persona) ? solo : undefined;
  const seQuito = (dia: string) =>
    rechazar(401, `Se quitó el acceso de esta compu el ${dia}.`, razon);
  if (suyo.quitado) return seQuito(suyo.quitado);
  if (!compu) return persona;
  if (conocida?.quitada) return seQuito(conocida.quitada);
  // Nadie se presenta como la compu de otra persona: lo que ella anunció, y lo que le mandan, sería suyo. La que cambia de
  // manos toma un número nuevo.
  if (esDeOtra) return rechazar(401, 'Esa compu es de otra persona del despacho.');
  const vista = fechaDe(ahora);
  despacho.compus[compu] = { primera: vista, ...conocida, de: persona.id, acceso, vista };
  return persona;
}

const sigue = ({ accesos, compus }: Despacho, acceso: string, compu: string | null) =>
  !accesos[acceso]?.quitado && !(compu && compus[compu]?.quitada);

export function contestar(leido: Leido): object {
  const { ruta } = leido;
  const abierta = Object.hasOwn(ABIERTAS, ruta) ? ABIERTAS[ruta] : null;
  if (abierta) return abierta(leido);
  const { despacho, acceso, ahora } = leido;
  const delCelular = quienDelCelular(despacho, huellaDeSecreto(acceso ?? ''), ruta, ahora);
  const persona = delCelular?.persona ?? reconocer(leido);
  const suya = Object.hasOwn(RUTAS, ruta) ? RUTAS[ruta] : null;
  if (!suya) return rechazar(404, '');
  const pedido = { ...leido, persona, ...(delCelular && { ...delCelular, compu: null }) };
  if (!ruta.startsWith('POST')) return suya(pedido);
  const antes = cargosDe(despacho);
  const contesta = suya(pedido);
  anotarRelevos(pedido, antes);
  return contesta;
}
