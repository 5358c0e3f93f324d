// Arriba del alta, las auditorías que ya lleva el despacho: para abrirla, unirse o seguir con otro año en
// vez de darla de alta dos veces.
import type { FirmAuditRow } from '../../../../cimientos/nucleo/comun/alta.ts';
import { sinDespacho } from '../../../../cimientos/panel/renderer/en_equipo.ts';
import { dejarAviso } from '../../../../cimientos/piezas/renderer/botones/globo.ts';
import { botonesJuntos, ponerOculto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import {
  $,
  adorno,
  boton,
  con,
  nodo,
  talCual,
} from '../../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, verMas } from '../../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { enumerar } from '../../../../cimientos/texto/comun/enumerar.ts';
import { comoVuelve, quienLaTenia, seLePuedeUnir } from '../../comun/sin_compu.ts';
import { alta, mudando } from '../alta/estado.ts';
import { abrirDeLaLista, seguirCon } from '../alta/otras.ts';
import { vecinosDelAlta } from '../alta/vecinos.ts';
import { monograma } from '../renglon.ts';

const PRIMERAS = 4;

/** Las últimas que llegaron. */
export let filasDespacho: readonly FirmAuditRow[] = [];

function quien(una: FirmAuditRow): (string | Node)[] {
  const { mia, personas, sinCompu } = una;
  if (mia) return ['Ya está en esta compu'];
  if (sinCompu)
    return [
      'Ya no está en ninguna compu: ',
      talCual(quienLaTenia(una)),
      ...(seLePuedeUnir(una) ? [] : [`. ${comoVuelve(una)}`]),
    ];
  if (personas.length === 0) return ['La lleva otra compu de tu despacho'];
  return [personas.length > 1 ? 'La llevan ' : 'La lleva ', talCual(enumerar(personas))];
}

function abrirla(una: FirmAuditRow): HTMLButtonElement {
  const suyo = boton('boton-vidrio', 'Abrirla', async () => {
    const falla = await abrirDeLaLista(una);
    if (falla) dejarAviso(suyo, { estado: falla });
  });
  return suyo;
}

function renglon(una: FirmAuditRow): HTMLElement {
  const { nombre, ejercicio, mia, seguir } = una;
  const letras = adorno('monograma');
  letras.textContent = monograma(nombre);
  const botones = botonesJuntos(
    'bloque-botones',
    seguir && boton('boton-texto', `Seguir con ${seguir}`, () => seguirCon(una, seguir)),
    mia
      ? abrirla(una)
      : (!una.sinCompu || seLePuedeUnir(una)) &&
          boton('boton-vidrio', 'Unirme', () => vecinosDelAlta.unirme?.(una)),
  );
  // Todos dicen lo mismo: de cuál es cada uno se oye con su nombre.
  for (const uno of botones.children) uno.ariaLabel = `${uno.textContent}: ${nombre} ${ejercicio}`;
  return con(
    nodo('li', 'del-despacho'),
    letras,
    con(
      nodo('div', 'textos'),
      nodo('strong', 'tal-cual', nombre),
      con(nodo('p', 'nota chica'), `${ejercicio} · `, ...quien(una)),
    ),
    botones,
  );
}

let pintada = '';

/** Se esconde mientras se une a una, o se le dan sus carpetas a otra que cambió de lugar. */
export function pintarListaDespacho(): void {
  const caja = $('#alta-arriba')!;
  ponerOculto(caja, filasDespacho.length === 0 || mudando || alta.union !== null);
  const sola = sinDespacho();
  const firma = JSON.stringify([filasDespacho, sola]);
  if (firma === pintada) return;
  pintada = firma;
  const titulo = nodo('h2', '', sola ? 'Tus auditorías' : 'Las auditorías de tu despacho');
  titulo.id = 'alta-despacho-titulo';
  const lista = con(nodo('ul', 'lista-despacho'), ...filasDespacho.map(renglon));
  lista.setAttribute('aria-labelledby', titulo.id);
  caja.replaceChildren(
    con(
      nodo('section', 'alta-despacho'),
      titulo,
      nodo(
        'p',
        'nota chica',
        sola
          ? 'Si la empresa ya está aquí, sigue con su año siguiente.'
          : 'Si la tuya ya está aquí, únete con su nombre exacto o sigue con su año siguiente.',
      ),
      lista,
      !sola &&
        comoFunciona([
          'La lista sale de las compus de tu despacho: cada una dice qué auditorías lleva, con su nombre cifrado con la llave de tu despacho. Otro despacho nunca la ve.',
          'Al unirte, la carpeta del equipo es la misma de quien ya la lleva: Varemo revisa que sea ésa. La del cliente y el legajo los eliges en tu compu.',
        ]),
    ),
  );
  verMas(lista, 'alta-despacho', PRIMERAS);
}

export async function leerFilasDespacho(forzar = false): Promise<void> {
  filasDespacho = await varemo.auditoriasDelDespacho(forzar).catch(() => []);
}

export async function pintarDespachoAlta(forzar = false): Promise<void> {
  pintarListaDespacho();
  const estaba = JSON.stringify(alta);
  await leerFilasDespacho(forzar);
  const arriba = () => $('#alta-empresa')!.getBoundingClientRect().top;
  const antes = arriba();
  pintarListaDespacho();
  // Si la nube tardó y la persona ya la empezó, lo que llena no se le mueve.
  if (JSON.stringify(alta) !== estaba) $('#vista-alta')!.scrollTop += arriba() - antes;
}
