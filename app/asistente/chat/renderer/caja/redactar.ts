// Donde la persona escribe. Enter manda y nunca detiene; el botón manda o, sin nada que mandar,
// detiene al asistente.

import { sinAcceso } from '../../../../cimientos/panel/renderer/en_equipo.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { detener } from '../envio/detener.ts';
import { enviar } from '../envio/enviar.ts';
import { devolverEsperando } from '../envio/espera.ts';
import { cambiar, chat, ponerCaja } from '../estado.ts';
import { alEscribir } from '../turno/turno.ts';
import { deSuAno } from '../vecinos.ts';
import { type Bandeja, bandeja, ignorarSueltos, recibirArchivos } from './adjuntos.ts';
import { pintarBoton, seLeEscribe } from './boton.ts';
import {
  escribir,
  guardarAlRato,
  guardarEscrito,
  iniciarEscrito,
  soltarEscrito,
} from './escrito.ts';
import { vigilarLetrero } from './letreros.ts';
import { conSobre, iniciarSobre, ponerSobre, soltarSobre } from './sobre.ts';

const entrada = () => $<HTMLTextAreaElement>('#entrada-chat')!;

/** Los archivos del chat. */
let subirChat: Bandeja;
/** Lo que se acaba de pegar ya está entre ellos. */
let llegoLoPegado: () => Promise<unknown>;

const loQueTiene = () => JSON.stringify([entrada().value, subirChat.rutas, chat.sobre]);

export function queHaceLaFlecha(): 'enviar' | 'detener' | 'nada' {
  // Se le dijo que vuelva a picarle, y lo que esperaba ya regresó a la caja: picar no lo manda.
  if (chat.ocupado && chat.insisteCon === loQueTiene()) return 'detener';
  // Una tarjeta sin nada escrito pide que se la expliquen: eso nunca detiene al asistente.
  const algo = entrada().value.trim() || subirChat.rutas.length > 0 || chat.sobre;
  // Sin acceso no se le escribe, pero lo que está haciendo se puede detener.
  if (algo && !sinAcceso) return 'enviar';
  return chat.ocupado ? 'detener' : 'nada';
}

export function tomarLoEscrito(): { escrito: string; subir: string[] } {
  guardarEscrito();
  const escrito = entrada().value.trim();
  const subir = subirChat.tomar();
  escribir('');
  return { escrito, subir };
}

/**
 * Con el botón que manda también se detiene: un clic de más no se lleva lo que se acaba de pedir, ni manda otra vez lo que
 * regresó a la caja al detenerlo; un Enter de más, que ya cae en la caja, tampoco.
 */
const RECIEN_MS = 1000;
let mando = Number.NEGATIVE_INFINITY;
let detuvo = Number.NEGATIVE_INFINITY;
const recien = (cuando: number) => performance.now() - cuando < RECIEN_MS;

async function picar({ conElBoton = false } = {}): Promise<void> {
  const que = queHaceLaFlecha();
  // Quien mandó o detuvo con el botón sigue escribiendo sin volver a picar la caja.
  entrada().focus({ preventScroll: true });
  if (que === 'detener') {
    if (chat.deteniendo || recien(mando)) return;
    detuvo = performance.now();
    const { auditoria } = chat;
    await devolverEsperando('detuviste');
    // Mientras, pudo acabar, o la persona irse a otra: ya no hay qué detener.
    if (chat.ocupado && chat.auditoria === auditoria) detener();
  } else if (que === 'enviar' && seLeEscribe()) {
    if (recien(detuvo)) return;
    const { auditoria } = chat;
    // Lo que escribiera mientras llega lo que pegó se iría con este mensaje.
    entrada().readOnly = true;
    await llegoLoPegado();
    entrada().readOnly = false;
    // Mientras, la persona pudo irse a otra, o ya se mandó con otro Enter.
    if (chat.auditoria !== auditoria || queHaceLaFlecha() !== 'enviar') return;
    mando = conElBoton ? performance.now() : Number.NEGATIVE_INFINITY;
    const { sobre } = chat;
    const { escrito, subir } = tomarLoEscrito();
    const { texto, visible } = conSobre(escrito);
    enviar(texto, visible, subir, { escrito, decidir: true, sobre, nota: deSuAno(auditoria) });
  }
}

export function iniciarRedactar(): void {
  const caja = entrada();
  const clip = $<HTMLButtonElement>('#adjuntar')!;
  const forma = $<HTMLFormElement>('#redactar')!;
  subirChat = bandeja($('#adjuntos')!, () => {
    pintarBoton();
    guardarAlRato();
  });
  llegoLoPegado = recibirArchivos(subirChat, { clip, escrito: caja, zona: $('#chat')! });
  // Su × se va con el archivo: quien lo quitó sigue escribiendo.
  $('#adjuntos')!.addEventListener('click', () => caja.focus({ preventScroll: true }));
  ignorarSueltos();
  iniciarSobre();

  ponerCaja({
    queHace: queHaceLaFlecha,
    tiene: loQueTiene,
    habilitar(si) {
      const estaba = !caja.disabled;
      const puede = si && !sinAcceso;
      caja.disabled = !puede;
      clip.disabled = !puede;
      if (puede && !estaba) alEscribir();
    },
    archivos: () => subirChat.rutas,
    subir: rutas => subirChat.agregar(rutas),
    platicarSobre: ponerSobre,
    vaciar() {
      subirChat.tomar();
      soltarSobre();
      soltarEscrito();
    },
  });
  vigilarLetrero(caja);
  iniciarEscrito();

  // Picar junto a lo escrito, o en el botón apagado, también es querer escribir.
  caja.parentElement!.addEventListener('mousedown', e => {
    if (e.target !== e.currentTarget) return;
    e.preventDefault();
    caja.focus();
  });
  caja.addEventListener('input', pintarBoton);
  // Lo que ya escribe quien lo detuvo sí es para mandarse.
  caja.addEventListener('beforeinput', () => {
    detuvo = Number.NEGATIVE_INFINITY;
  });
  caja.addEventListener('keydown', e => {
    // Con un acento a medias, Enter lo termina de escribir.
    if (e.key !== 'Enter' || e.shiftKey || e.isComposing) return;
    e.preventDefault();
    cambiar({ insisteCon: null });
    if (queHaceLaFlecha() === 'enviar') void picar();
  });
  forma.addEventListener('submit', e => {
    e.preventDefault();
    void picar({ conElBoton: e.submitter !== null });
  });
  pintarBoton();
}
