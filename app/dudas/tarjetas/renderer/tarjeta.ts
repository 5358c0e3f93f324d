// La tarjeta de una pregunta: qué se pregunta, qué recomienda y por qué, y un botón por respuesta. Es
// siempre el mismo elemento: cuando su pregunta cambia, lo que la persona escribe en ella no se toca.
import { razonOcupado } from '../../../asistente/chat/comun/enfila.ts';
import { chat } from '../../../asistente/chat/renderer/estado.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { esperaSalir, juntas } from '../../../asistente/chat/renderer/pedidos/juntas.ts';
import { enLlanoConCitas } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { esDe, porContestar, type Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { subrayar } from '../../../cimientos/glosario/renderer/glosario.ts';
import { noLeToca } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { traer } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { nombrar, nombreNuevo } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { boton, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cortarParrafos } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  conPregunta,
  type PanelDePregunta,
  preguntaDe,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { visibleDeRespuesta } from '../../../cimientos/preguntas/comun/despues.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { partesDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { platicar } from '../../platicas/renderer/platicar.ts';
import {
  type BotonDeTarjeta,
  botonesDe,
  type Donde,
  loQueFalta,
  PLATICAR,
  tituloDe,
  yaContestada,
} from '../comun/palabras.ts';
import { cajaDe, escribirEn } from './cajas.ts';
import { cierreDe, cuerpoDe } from './contenido.ts';
import { contestar } from './contestar.ts';
import { cajaDelEquipo } from './equipo.ts';
import { apuntar, apuntes } from './escrito.ts';

export interface TarjetaViva {
  readonly el: HTMLElement;
  /** El `id` de su título, que dice de cuál pregunta es cada botón. */
  readonly titulo: string;
  readonly datos: Tarjeta;
  /** Lo que ahora dice su pregunta. */
  poner(datos: Tarjeta): void;
  /** Cambió el asistente o lo que espera salir: sus botones y su último renglón se ponen al día. */
  pintar(): void;
}

/** Lo que se pregunta antes de lo que no basta un clic para decidir: repite lo que se aceptaría, que ya puede no verse. */
function preguntaAntes(datos: Tarjeta, { eleccion, rotulo }: BotonDeTarjeta) {
  const { anota, aviso, ficha, recomendacion, tipo } = datos;
  const visible = visibleDeRespuesta(datos, eleccion);
  if (tipo === 'aviso' && eleccion === 'asi')
    return preguntaDe('avisoAsi', {
      visible,
      tipo: aviso?.tipo === 'norma' ? 'norma' : 'evidencia',
    });
  const dice = enLlanoConCitas(ficha?.texto ?? '');
  if (tipo === 'ficha' && eleccion === 'si') return preguntaDe('fichaSi', { visible, dice });
  if (tipo === 'agregada' && eleccion === 'bien') return preguntaDe('fichaBien', { dice });
  if (anota && recomendacion && eleccion === 'asi')
    return preguntaDe('anotar', { cosas: recomendacion.split('\n').map(enLlanoConCitas) });
  return preguntaDe('contestar', {
    visible,
    rotulo,
    recomendacion: recomendacion && enLlanoConCitas(recomendacion),
  });
}

/** Lo que va a la ficha, o se anota: si ya es otra cosa, se vuelve a picar. */
const loQueSeAcepta = ({ ficha, anota, recomendacion }: Tarjeta) =>
  JSON.stringify([ficha, anota && recomendacion]);

interface Gemela {
  el: HTMLElement;
  cerrar(como: Tarjeta, antes: string): void;
}

/** La misma pregunta está en el chat y en el panel: contestarla en uno la cierra en los dos. */
const gemelas = new Map<string, Gemela[]>();

export function armarTarjeta(trabajo: Trabajo, inicial: Tarjeta, donde: Donde = {}): TarjetaViva {
  let datos = inicial;
  let firma = '';
  /** Como estaba al contestarla aquí: mientras la lista siga diciendo eso, va atrasada. */
  let atrasada = '';
  let ocupada = false;
  /** El botón cuya respuesta se escribe. */
  let escribe: BotonDeTarjeta | null = null;
  /** La respuesta que espera a saber quién contesta. */
  let sinNombre: { eleccion: string; texto: string } | null = null;

  const el = nodo('section', 'pregunta');
  el.dataset.id = inicial.id;
  const titulo = nombreNuevo();
  const cuerpo = nodo('div', 'pregunta-cuerpo');
  const fila = nodo('div', 'pregunta-botones');
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.role = 'status';
  const cierre = nodo('p', 'pregunta-hecha');
  /** Al cierre se le leía que su respuesta espera salir. */
  let esperaba = false;
  /** Alguien más la contestó mientras la persona escribía: sus palabras se quedan a la vista. */
  const sinMandar = nodo('p', 'pregunta-sin-mandar');
  sinMandar.hidden = true;

  const decir = (frase: string) => {
    mensaje.textContent = frase;
    mensaje.classList.toggle('es-error', frase !== '');
    // Va debajo de la caja, que pudo quedar a la orilla.
    if (frase && el.contains(document.activeElement)) traer(mensaje);
  };

  const texto = nodo('textarea');
  texto.rows = 2;
  const escrita = cajaDe(texto, 'Mandar', {
    alMandar() {
      if (!escribe) return;
      const falta = loQueFalta(escribe, texto.value);
      if (falta) {
        texto.focus();
        decir(falta);
      } else void responder(escribe.eleccion, texto.value.trim());
    },
    alCancelar: () => cerrarCajas(),
  });
  texto.addEventListener('input', () => {
    juntas.posponer();
    recordar();
  });

  const nombre = nodo('input');
  nombre.autocomplete = 'name';
  const deQuien = cajaDe(nombre, 'Listo', {
    alMandar() {
      const quien = nombre.value.replace(/\s+/g, ' ').trim();
      if (!quien) return decir('Escribe tu nombre: queda anotado quién decide.');
      almacen.setItem('varemo-quien', quien);
      const suya = sinNombre;
      sinNombre = null;
      if (suya) void responder(suya.eleccion, suya.texto, quien);
    },
    alCancelar: () => cerrarCajas(),
  });
  nombre.addEventListener('input', () => juntas.posponer());

  const equipo = cajaDelEquipo(trabajo, inicial.id, () => pintar());
  const { ejercicio } = partesDe(trabajo);
  /** A las otras compus no les llega lo que choca, que es de quien lo pidió; la materialidad, que en cada una tiene su tarjeta; el cambio a un legajo cerrado; ni lo de otro año. */
  const viaja = (una: Tarjeta) =>
    una.tipo !== 'aviso' &&
    !una.materialidadDe &&
    !una.delLegajo &&
    (ejercicio === null || esDe(una, ejercicio));

  function recordar(cancelada = false) {
    if (!escribe) return;
    apuntar(trabajo, datos.id, { eleccion: escribe.eleccion, texto: texto.value, cancelada });
  }

  function cerrarCajas() {
    const suya = (escribe ?? sinNombre)?.eleccion;
    const lugar = botonesDe(datos).findIndex(({ eleccion }) => eleccion === suya);
    recordar(true);
    escribe = sinNombre = null;
    decir('');
    pintar();
    // Al que la abrió: en el primero, Enter contestaría otra cosa.
    fila.querySelectorAll('button')[lugar]?.focus({ preventScroll: true });
  }

  function abrirCaja(suyo: BotonDeTarjeta) {
    escribe = suyo;
    // Lo pudo escribir en la misma pregunta del chat, o del panel.
    texto.value ||= apuntes(trabajo)[datos.id]?.texto ?? '';
    recordar();
    if (suyo.caja) escrita.abrir(suyo.caja);
    pintar();
  }

  async function responder(eleccion: string, palabras: string, quien = miNombre()) {
    if (ocupada) return;
    decir('');
    if (!quien) {
      sinNombre = { eleccion, texto: palabras };
      deQuien.abrir({ letrero: 'Tu nombre', explica: 'Queda anotado quién decide.' });
      pintar();
      escribirEn(deQuien);
      return;
    }
    const antes = datos;
    const siYaSeFue = paraDecirDespues();
    ocupada = true;
    pintar();
    const leyo = datos.anota?.leido;
    const dicho = await contestar({
      trabajo,
      id: datos.id,
      eleccion,
      texto: palabras,
      quien,
      leyo,
    });
    if ('error' in dicho) {
      decir(dicho.error);
      // Sigue en su sección aunque esté cerrada, también viendo otra auditoría: ahí nadie lo lee.
      if (!el.checkVisibility())
        siYaSeFue(`Tu respuesta a “${tituloDe(antes)}” no se anotó. ${dicho.error}`);
    } else {
      const { visible } = dicho;
      const como = yaContestada(antes, { quien, eleccion, visible, texto: palabras || null });
      // Todavía ocupada: su pregunta se cierra sola, y deja el chat donde estaba.
      for (const una of gemelas.get(llave) ?? []) una.cerrar(como, JSON.stringify(antes));
    }
    ocupada = false;
    if (porContestar(datos)) pintar();
  }

  function botonPara(suyo: BotonDeTarjeta): HTMLElement {
    const clase = suyo.principal ? 'boton-acento' : 'boton-vidrio';
    if (suyo.caja)
      return boton(clase, suyo.rotulo, () => {
        abrirCaja(suyo);
        escribirEn(escrita);
      });
    if (suyo.eleccion === PLATICAR)
      return boton(clase, suyo.rotulo, () =>
        platicar({
          correccion: {
            id: datos.correccion ?? '',
            que: datos.que,
            aviso: datos.aviso,
            tarjeta: datos.id,
            como: datos.decide,
            saca: datos.saca,
          },
        }),
      );
    return conPregunta(boton(clase, suyo.rotulo), `contestar:${datos.id}:${suyo.eleccion}`, () => ({
      cont: el,
      reemplaza: fila,
      q: preguntaAntes(datos, suyo),
      alSi: () => responder(suyo.eleccion, ''),
      alCerrar: pintar,
    }));
  }

  function pintar() {
    const abierta = porContestar(datos);
    const pregunta = el.querySelector<PanelDePregunta>(':scope > .pregunta-quita');
    if (!abierta && pregunta && !ocupada) pregunta.cerrarPregunta?.();
    // En el panel ya se está entre lo de las otras compus.
    const deQuienDirige = datos.anota?.quienDirige ? noLeToca('anotar') : null;
    equipo.pintar(abierta && !donde.enPanel && viaja(datos), deQuienDirige === null);
    // Mientras escoge a quién pasársela, lo que iba a contestar espera.
    const pasandola = equipo.pregunta();
    const enOtraCosa = escribe !== null || sinNombre !== null || pasandola;
    ponerOculto(fila, !abierta || enOtraCosa || !!pregunta?.isConnected);
    ponerOculto(escrita.caja, !abierta || escribe === null || sinNombre !== null || pasandola);
    ponerOculto(deQuien.caja, !abierta || sinNombre === null || pasandola);
    ponerOculto(cierre, abierta);
    el.classList.toggle('cerrada', !abierta);
    if (!abierta) {
      // Lo que falló antes de que quedara contestada ya no es cierto.
      decir('');
      const espera = esperaSalir(datos.id);
      // Sale sola, a los segundos: con su alto, la que sigue no sube cuando alguien va a picarle.
      if (esperaba && !espera) cierre.style.minHeight = `${cierre.offsetHeight}px`;
      esperaba = espera;
      cierre.replaceChildren(...cierreDe(datos));
      const { [datos.id]: escrito } = apuntes(trabajo);
      const seQuedo = escrito && !escrito.cancelada;
      ponerOculto(sinMandar, !seQuedo);
      if (seQuedo)
        sinMandar.replaceChildren('Lo que escribías no se mandó: ', talCual(escrito.texto));
      return;
    }
    ponerOculto(sinMandar, true);
    const deOtro = datos.materialidadDe ? noLeToca('materialidad') : deQuienDirige;
    const razon = ocupada
      ? 'Anotando tu respuesta…'
      : // Se contesta sin el asistente: lo lee en cuanto abra.
        razonOcupado({
          conectado: true,
          ocupado: chat.ocupado,
          aunqueTrabaje: true,
          sinCliente: true,
        });
    const suyos = botonesDe(datos);
    const asi = fila.children[suyos.findIndex(({ eleccion }) => eleccion === 'asi')];
    for (const uno of [...fila.querySelectorAll('button'), escrita.manda, deQuien.manda]) {
      // Lo que se platica no decide nada: lo puede decir cualquiera.
      const suya = razon ?? (uno === asi && deOtro ? deOtro.estado : null);
      if ((uno.title || null) !== suya)
        apagar(uno, suya !== null && { titulo: uno.textContent ?? '', estado: suya });
    }
  }

  function poner(nuevos: Tarjeta) {
    const dice = JSON.stringify(nuevos);
    if (dice === firma || dice === atrasada) return;
    const botones = JSON.stringify(botonesDe(nuevos));
    const pregunta = el.querySelector<PanelDePregunta>(':scope > .pregunta-quita');
    if (!ocupada && loQueSeAcepta(nuevos) !== loQueSeAcepta(datos)) pregunta?.cerrarPregunta?.();
    // Con su pregunta abierta, también: ella dice lo que ahora se aceptaría.
    const otros =
      firma === '' ||
      botones !== JSON.stringify(botonesDe(datos)) ||
      pregunta?.isConnected === true;
    firma = dice;
    datos = nuevos;
    cuerpo.replaceChildren(...cuerpoDe(trabajo, datos, donde));
    cuerpo.querySelector('.pregunta-titulo')!.id = titulo;
    subrayar(cuerpo);
    // Lo que choca puede traer cartas enteras: se corta en cuanto está en su lugar.
    el.classList.toggle('choca', datos.tipo === 'aviso');
    if (datos.tipo === 'aviso') requestAnimationFrame(() => cortarParrafos(cuerpo));
    if (otros)
      fila.replaceChildren(...botonesDe(datos).map(botonPara), nodo('span', 'pregunta-fondo'));
    for (const caja of [fila, escrita.caja, deQuien.caja, equipo.caja]) nombrar(caja, titulo);
    pintar();
  }

  const llave = `${trabajo}|${inicial.id}`;
  const siguen = (gemelas.get(llave) ?? []).filter(una => una.el.isConnected);
  const cerrar: Gemela['cerrar'] = (como, antes) => {
    atrasada = antes;
    escribe = null;
    poner(como);
    pintar();
  };
  gemelas.set(llave, [...siguen, { el, cerrar }]);

  el.append(cuerpo, fila, escrita.caja, deQuien.caja, mensaje, equipo.caja, cierre, sinMandar);
  poner(inicial);
  const { [inicial.id]: apunte } = apuntes(trabajo);
  const deEse = apunte?.texto && botonesDe(inicial).find(b => b.eleccion === apunte.eleccion);
  if (apunte && deEse && porContestar(inicial)) {
    texto.value = apunte.texto;
    if (!apunte.cancelada) abrirCaja(deEse);
  }

  return {
    el,
    titulo,
    get datos() {
      return datos;
    },
    poner,
    pintar,
  };
}
