// El asistente trabajando: sus pasos y su plan, dejarlo trabajando, lo que se le escribe mientras y los
// archivos que van con ello y el límite de uso.

import { recienDadaDeAlta } from '../../../photo/ejemplo_panel.ts';
import { platicaNueva } from '../../../photo/ejemplos.ts';
import { pantalla } from '../../../photo/escena.ts';
import { limiteDeEjemplo, limiteGuardado } from '../../../photo/limite.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import type { LimitsView } from '../../fila/turnos/comun/registros.ts';
import { ACABA, dice as contesta, EMPIEZA, resulta, usa } from './comun/ejemplo.ts';
import type { SessionEvent } from './comun/eventos.ts';
import type { MensajePorMandar } from './comun/registros.ts';
import { foto as deSesiones } from './principal/ejemplo.ts';

const hace = (minutos: number) => Date.now() - minutos * 60_000;

const PREPARANDO = recienDadaDeAlta({
  estado: 'en_curso',
  nota: 'Mapeando los rubros del legajo y la carpeta del cliente',
  inicio: new Date(hace(14)).toISOString(),
});

const PASOS: [SessionEvent, dice: string][] = [
  [usa('mcp__plugin_varemo_reglas__reglas_sistema'), 'Consultando las reglas'],
  [usa('Read', { file_path: '/x/NOTAS.md' }), 'Leyendo sus notas'],
  [
    usa('Bash', { description: 'Revisando el legajo y las carpetas' }),
    'Revisando el legajo y las carpetas',
  ],
  [usa('Glob', { pattern: '**/*alanza*' }), 'Buscando archivos'],
  [usa('Read', { file_path: '/x/Balanza 2025.xlsx' }), 'Leyendo Balanza 2025.xlsx'],
  [
    { ...usa('Bash', { description: 'Mapea el rubro 500' }), parent_tool_use_id: 'agente' },
    'Un asistente: Mapea el rubro 500',
  ],
];
const SIGUE = [resulta('Read'), usa('Read', { file_path: '/x/Balanza 2026.xlsx' })];

/** Los pasos que el asistente anota en su plan, uno por uno, y los dos que ya movió. */
const PLAN: [subject: string, activeForm?: string][] = [
  ['Revisar las balanzas de enero a septiembre', 'Revisando las balanzas'],
  ['Mapear el rubro de bancos', 'Mapeando el rubro de bancos'],
  ['Pedirle al cliente lo que falta'],
  ['Terminar hacia las 11:40 p. m.'],
];
const CON_PLAN: SessionEvent[] = [
  EMPIEZA,
  ...PLAN.flatMap(([subject, activeForm], i) => [
    usa('TaskCreate', { subject, activeForm }, `paso${i}`),
    { ...resulta(`paso${i}`), tool_use_result: { task: { id: String(i + 1) } } },
  ]),
  usa('TaskUpdate', { taskId: '1', status: 'completed' }),
  usa('TaskUpdate', { taskId: '2', status: 'in_progress' }),
  contesta('Abro la balanza de diciembre para cuadrar los saldos.'),
  usa('Read', { file_path: '/ejemplo/Balanza diciembre 2026.xlsx' }),
];

const ARCHIVOS = ['/Descargas/Estado de cuenta diciembre.pdf', '/Descargas/Recibo de caja.jpg'];

const ULTIMA = '#mensajes > :nth-last-child(1 of .burbuja.tuya)';

function conversar({ js, app, clicEn }: Marco) {
  const cuenta = (...eventos: SessionEvent[]) =>
    js(lista => {
      for (const ev of lista) window.alEventoChat(ev);
    }, eventos);
  const empezar = async () => {
    await platicaNueva(js);
    await js("document.getElementById('saludo').hidden = true");
  };
  const escribe = async (texto: string) => {
    await clicEn('#entrada-chat');
    await app.ventana.escribir(texto);
  };
  const manda = async (texto: string) => {
    await escribe(texto);
    await app.ventana.tecla('Enter');
  };
  /** El asistente lee todo lo que esperaba. */
  const lee = async () => {
    const mandados = (await js('mandadosEnFoto')) as MensajePorMandar[];
    await cuenta({
      ...resulta('Read'),
      varemo_leidos: mandados.flatMap(({ esperar }) => esperar ?? []),
    });
  };
  return { cuenta, empezar, escribe, manda, lee };
}

/** De una ventana que ya se renovó no se dice cuánto iba, y de lo que sigue vigente, de cuándo es. */
async function elLimite({ js, crearDice, clicEn, foto }: Marco): Promise<void> {
  const dice = crearDice('limite');
  const dia = (cual: number, hora: number, minutos = 0) => new Date(2026, 9, cual, hora, minutos);
  const pintar = async (limite: LimitsView) => {
    await js(suyo => window.pintarLimites(suyo), limite);
    return js(() => {
      const leido = (cual: string) =>
        document.getElementById(`limite-${cual}`)!.textContent.replace(/\s/g, ' ');
      const seVe = document.getElementById('limites-lateral')!.checkVisibility();
      return { seVe, va: `${leido('semana')} | ${leido('cinco')}`, renueva: leido('renueva') };
    });
  };
  await clicEn('#limites-boton');
  const viejo = await pintar(
    limiteGuardado(dia(14, 1, 53), dia(20, 19), [85, 'Oct 14 at 6pm'], [0, 'Oct 14 at 6:50am']),
  );
  dice(
    viejo.seVe &&
      viejo.va === 'sin dato | sin dato' &&
      viejo.renueva.startsWith('Sin dato reciente') &&
      !viejo.renueva.includes('14 de octubre'),
    `lo guardado el 14-oct, visto el 20-oct: sin el porcentaje ni la fecha ya pasados, y lo dice (${viejo.renueva})`,
  );
  await foto('limite-sin-dato');
  const deHoy = await pintar(
    limiteGuardado(dia(21, 3), dia(21, 6, 5), [81, 'Oct 21 at 5:59pm'], [12, 'Oct 21 at 5:39am']),
  );
  dice(
    deHoy.va === '81 % | sin dato' &&
      deHoy.renueva ===
        'Dato de hace 3 horas. La semana se renueva el 21 de octubre a las 5:59 p. m.',
    `uno de hace horas, todavía vigente: dice de cuándo es; las 5 horas ya renovadas, sin dato (${deHoy.renueva})`,
  );
  await js(suyo => window.pintarLimites(suyo), limiteDeEjemplo());
  await clicEn('#limites-boton');
}

/** Enter nunca interrumpe: lo otro que se escribe también espera, y quitarlo lo regresa a la caja. */
async function dosEnEspera(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, revisa, foto } = marco;
  const OTRO = 'Y la de noviembre, si ya llegó.';
  await conversar(marco).manda(OTRO);
  const comoVan = () =>
    js(otro => {
      const textos = (donde: Element, que: string) =>
        [...donde.querySelectorAll(que)].map(uno => uno.textContent!);
      return {
        botones: [...document.querySelectorAll('.espera-mensaje')].map(una =>
          textos(una, '.espera-botones button').join(' | '),
        ),
        rojo: textos(document.body, '.espera-botones .peligro').join(),
        avisos: document.querySelectorAll('#mensajes .aviso').length,
        corta: (window.mandadosEnFoto as ({ esperar?: unknown } | null)[]).some(
          uno => !uno?.esperar,
        ),
        dicho: textos(document.body, '.burbuja.tuya').includes(otro),
        caja: document.querySelector<HTMLTextAreaElement>('#entrada-chat')!.value,
      };
    }, OTRO);
  await hasta(`document.querySelectorAll('.espera-mensaje').length === 2`);
  const dos = await comoVan();
  dice(
    dos.botones.length === 2 &&
      dos.botones.every(una => una === 'Interrumpir y que lo lea ya | Quitar') &&
      dos.rojo === 'Quitar,Quitar' &&
      !dos.corta &&
      dos.caja === '',
    `con Enter otro mensaje espera junto al primero, cada uno con sus dos botones, y nada se interrumpe ${JSON.stringify(dos)}`,
  );
  await clicEn('#mensajes > :nth-last-child(1 of .espera-mensaje) .peligro');
  const pregunta = (await marco.lee('.espera-mensaje .pregunta-quita'))?.texto ?? '';
  dice(
    pregunta.includes('¿Quitar tu mensaje?') && pregunta.includes('No le llega al asistente'),
    `«Quitar» pregunta en su lugar: ${pregunta}`,
  );
  await revisa('el chat con dos mensajes en espera');
  await foto('q3-espera-quitar');
  await clicEn('.espera-mensaje .pregunta-quita .peligro');
  await hasta(`document.querySelectorAll('.espera-mensaje').length === 1`);
  const uno = await comoVan();
  dice(
    uno.botones.length === 1 && !uno.dicho && uno.caja === OTRO,
    `quitado, su texto regresa a la caja ${JSON.stringify(uno)}`,
  );
  await laCaja(marco);
}

/** La caja crece con lo que se escribe, hasta unos ocho renglones; después se desplaza por dentro. */
async function laCaja({ js, dice, foto }: Marco): Promise<void> {
  const poner = (texto: string) =>
    js(escrito => {
      const caja = document.querySelector<HTMLTextAreaElement>('#entrada-chat')!;
      caja.value = escrito;
      caja.dispatchEvent(new Event('input', { bubbles: true }));
      return {
        alto: caja.offsetHeight,
        renglon: Number.parseFloat(getComputedStyle(caja).lineHeight),
        porDentro: caja.scrollHeight > caja.clientHeight + 2,
      };
    }, texto);
  const vacia = await poner('');
  const doce = Array.from(
    { length: 12 },
    (_, i) => `Renglón ${i + 1}: lo que le explico al asistente sobre la balanza.`,
  );
  const llena = await poner(doce.join('\n'));
  await foto('q3-caja-crecida');
  const otraVez = await poner('');
  dice(
    llena.alto > 3 * vacia.alto &&
      llena.alto <= 8 * llena.renglon + 30 &&
      llena.porDentro &&
      Math.abs(otraVez.alto - vacia.alto) <= 2,
    `la caja crece con el texto, hasta unos ocho renglones, y regresa a uno (de ${vacia.alto} a ${llena.alto} px)`,
  );
}

async function trabajando(marco: Marco): Promise<void> {
  const { js, dice, panel, clicEn, hasta, revisa, foto, pon } = marco;
  const { cuenta, empezar, escribe, manda, lee } = conversar(marco);
  const bajoLaUltima = () =>
    js(ultima => {
      const bajo = document.querySelector(ultima)!.nextElementSibling!;
      const dice = bajo.querySelector('.marca')?.textContent;
      return [dice, ...[...bajo.querySelectorAll('button')].map(b => b.textContent)].join(' | ');
    }, ULTIMA);

  await panel(PREPARANDO);
  await js(suyo => window.pintarLimites(suyo), limiteDeEjemplo());
  await empezar();
  await js(() => window.subirHastaArriba(window.agregar('tuya', 'Prepara la auditoría.')));
  await cuenta({ ...EMPIEZA, varemo_t: hace(6) }, ...PASOS.map(([evento]) => evento));
  const pasos = await js(() => ({
    cabeza: document.querySelector('.pasos-cabeza')!.textContent.trim(),
    dice: [...document.querySelectorAll('.paso')].map(paso => paso.textContent).join(' · '),
    boton: document.getElementById('enviar')!.ariaLabel,
  }));
  dice(
    pasos.cabeza === 'Trabajando · lleva 6 min · puedes dejarlo trabajando' &&
      pasos.boton === 'Detener',
    `dice cuánto lleva, que se puede dejar trabajando, y ofrece detenerlo (${pasos.cabeza})`,
  );
  dice(pasos.dice === PASOS.map(([, suyo]) => suyo).join(' · '), `cada paso: ${pasos.dice}`);
  await enLasDos(marco, async sufijo => {
    await revisa(`el asistente preparando la auditoría${sufijo}`);
    // En la ventana de siempre ya se ve al volver a su auditoría.
    if (sufijo) await foto(`trabajando${sufijo}`);
  });

  await elLimite(marco);

  await clicEn('.pasos-despierta .liga');
  dice(
    await hasta(`fotografo.seLeeAhi('Para dejarlo toda la noche')`),
    '“Cómo dejarla trabajando” dice qué ajustar para que nada lo pause',
  );
  await revisa('«Dejarlo trabajando»');
  await foto('dejar-trabajando');
  await clicEn('#despierta [aria-label="Cerrar"]');

  await escribe('Usa también la balanza de diciembre.');
  dice(
    await hasta(`document.getElementById('enviar').ariaLabel === 'Enviar'`),
    'con algo escrito, el botón manda en vez de detener',
  );
  await foto('trabajando-escribe');
  await js(`document.getElementById('redactar').requestSubmit()`);
  await cuenta(...SIGUE);
  const espera = await bajoLaUltima();
  dice(
    espera === 'En espera: lo lee al terminar el paso | Interrumpir y que lo lea ya | Quitar',
    `lo escrito a media tarea espera, y se puede adelantar o quitar: ${espera}`,
  );
  await foto('trabajando-espera');
  await clicEn('.espera-botones button');
  await revisa('la pregunta de interrumpir');
  await foto('trabajando-interrumpir');
  await clicEn('.espera-mensaje .pregunta-quita .boton-texto');
  await dosEnEspera(marco);
  await lee();
  const leido = await bajoLaUltima();
  dice(leido === 'Leído', `al leerlo, sin sus dos botones: ${leido}`);
  await foto('trabajando-leido');

  pon(deSesiones, { archivos: ARCHIVOS });
  await clicEn('#adjuntar');
  await escribe('Ya llegó el estado de diciembre y el recibo de la caja.');
  const nombres = (donde: string) =>
    js(
      cual =>
        [...document.querySelectorAll(`${cual} .adjunto`)].map(uno => uno.textContent).join(', '),
      donde,
    );
  const SUS_NOMBRES = 'Estado de cuenta diciembre.pdf, Recibo de caja.jpg';
  const arriba = await nombres('#adjuntos');
  dice(
    arriba === SUS_NOMBRES,
    `los archivos, por su nombre, arriba de donde se escribe: ${arriba}`,
  );
  await revisa('un mensaje con archivos, antes de mandarlo');
  await foto('adjuntos');
  await js(`document.getElementById('redactar').requestSubmit()`);
  const van = await nombres(ULTIMA);
  dice(van === SUS_NOMBRES && !(await nombres('#adjuntos')), `y se van con el mensaje: ${van}`);
  await foto('adjuntos-enviado');

  await empezar();
  await manda('Hazme el papel de bancos');
  await cuenta(...CON_PLAN);
  // «Ahora» se vuelve a leer un momento después que el chat.
  await hasta(`document.querySelector('#ahora-filas').textContent.includes('Su plan')`);
  const plan = await js(() => ({
    pasos: [...document.querySelectorAll('.plan-paso')].map(uno => [
      uno.className.replace('plan-paso', '').trim(),
      uno.textContent,
    ]),
    todo: document.querySelector('.plan')?.textContent ?? '',
    ahora: document.querySelector('#ahora-filas')!.textContent!,
  }));
  dice(
    plan.pasos.length === PLAN.length &&
      plan.pasos[0]![0] === 'hecho' &&
      plan.pasos[1]!.join() === 'en_curso,Mapeando el rubro de bancos' &&
      ['1 de 4', 'hacia las 11:40 p. m.'].every(parte => plan.todo.includes(parte)) &&
      ['Su plan · 1 de 4', 'Ahora: Mapeando el rubro de bancos'].every(parte =>
        plan.ahora.includes(parte),
      ),
    `su plan, con palomitas y la hora que él escribió, en el chat y en «Ahora» ${JSON.stringify(plan)}`,
  );
  await pantalla(marco, 'q3-plan', 'Mapeando el rubro de bancos');

  await empezar();
  await manda('¿Cómo vamos?');
  await cuenta(
    EMPIEZA,
    { type: 'system', subtype: 'api_retry', error_status: 429, error: 'rate_limit' },
    {
      ...contesta('API Error: usage limit reached'),
      message: { model: '<synthetic>', content: [{ type: 'text', text: 'API Error: limit' }] },
      varemo_aviso: 'Llegaste al límite de tu plan de Claude. Sigue solo cuando se renueve.',
    },
    ACABA,
  );
  await pantalla(marco, 'trabajando-limite', 'Llegaste al límite de tu plan de Claude.');
}

export const turno = recorrido({ nombre: 'turno' }, trabajando);
