// La caja donde se pega lo que contestaron. Mientras está abierta nadie la vuelve a pintar: lo escrito sigue
// ahí hasta que la persona cancele, salga bien o abra otra auditoría.
import { razonOcupado } from '../../comun/chat/enfila.ts';
import { sinCitado } from '../../comun/respuestas/citado.ts';
import * as dice from '../../comun/respuestas/palabras.ts';
import type { De } from '../../comun/respuestas/registros.ts';
import { alCambiarChat, avisarCambio, chat, conectado } from '../chat/estado.ts';
import { pedidosTarjeta, pedir, siSale } from '../chat/pedidos/pedir.ts';
import { alDecirQueSi, enEsta } from '../panel/en_esta.ts';
import { visor } from '../panel/visor.ts';
import { apagar } from '../piezas/botones/apagar.ts';
import { ponerTexto } from '../piezas/comunes.ts';
import { $, boton, con, nodo } from '../piezas/nodo.ts';
import { preguntaDe, preguntaEn } from '../piezas/pregunta/pregunta.ts';
import { varemo } from '../puente.ts';

const MUY_CORTA = 8;
const LEER = 'Que la lea el asistente';

interface Pegando {
  /** La auditoría de quien contestó. */
  trabajo: string;
  ponerAlDia: () => void;
}

const pegando = new Map<De, Pegando>();

/** Si en esta auditoría hay algo a medio pegar; lo de otra ya no vale. */
export function sePega(de: De): boolean {
  const suya = pegando.get(de);
  if (suya && suya.trabajo !== visor?.trabajo) pegando.delete(de);
  return pegando.has(de);
}

alCambiarChat(() => {
  for (const { ponerAlDia } of pegando.values()) ponerAlDia();
});

/** Se guarda y, si hay con quién, el asistente la empieza a leer. */
async function guardar(de: De, texto: string): Promise<void> {
  const { id } = await alDecirQueSi(varemo.respuestasPegar({ ...enEsta(), de, texto }));
  const { pedido, visible } = dice.pedidoLeer({ id, de });
  const soltar = () => {
    pedidosTarjeta.delete(id);
    avisarCambio();
  };
  const enviada = pedir(pedido, { visible, aunqueTrabaje: true, alFallar: soltar });
  if (!enviada) return;
  pedidosTarjeta.add(id);
  siSale(enviada, () => {
    avisarCambio();
    void varemo.respuestasLeyendo(enEsta());
  });
}

export function abrirCaja(de: De, puntos: number, alCerrar: (de: De) => void): void {
  const lugar = $(`#respuesta-${de}`)!.querySelector('.respuesta-pegar')!;
  const entrada = nodo('textarea', 'campo tal-cual');
  entrada.rows = 4;
  entrada.ariaLabel = `Lo que contestó ${dice.QUIEN[de]}`;
  entrada.placeholder = 'Pega aquí lo que contestaron: el correo o el mensaje, como texto.';
  const cuenta = nodo('p', 'nota chica');
  cuenta.role = 'status';
  const leer = boton('boton-acento', LEER);
  const botones = con(
    nodo('div', 'bloque-botones'),
    boton('boton-texto', 'Cancelar', cerrar),
    leer,
  );
  const caja = con(nodo('div', 'fila-lista respuesta-pegando'), entrada, cuenta, botones);

  function cerrar(): void {
    pegando.delete(de);
    caja.remove();
    $(`#respuesta-${de}`)!.replaceChildren();
    alCerrar(de);
  }

  function ponerAlDia(): void {
    ponerTexto(cuenta, dice.cuentaDeLaCaja(entrada.value, puntos));
    const razon =
      razonOcupado({ conectado: conectado(), ocupado: chat.ocupado, aunqueTrabaje: true }) ??
      (entrada.value.trim().length < MUY_CORTA ? 'Primero pega aquí lo que contestaron.' : null);
    apagar(leer, razon !== null && { titulo: LEER, estado: razon });
  }

  leer.addEventListener('click', () => {
    const texto = entrada.value;
    const lleva = dice.llevaDeLeer(
      visor?.respuestasGasto,
      dice.palabras(sinCitado(texto).texto),
      puntos,
    );
    const { visible } = dice.pedidoLeer({ id: '', de });
    preguntaEn(
      caja,
      preguntaDe('leerRespuesta', { de, n: puntos, visible, lleva }),
      async () => {
        await guardar(de, texto);
        cerrar();
      },
      { reemplaza: botones },
    );
  });
  entrada.addEventListener('input', ponerAlDia);
  pegando.set(de, { trabajo: visor!.trabajo, ponerAlDia });
  ponerAlDia();
  lugar.replaceWith(caja);
  entrada.focus();
}
