// El socio que no lleva auditorías en su compu: sus primeros pasos, las de su despacho y por dónde regresa. Y lo que
// ve quien no tiene ni unas ni otras.

import { type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import {
  type CasoDeCopias,
  foto as deLasCopias,
} from '../../distancia/copias/principal/ejemplo.ts';
import { foto as deLasLeyes } from '../../fuentes/leyes/principal/ejemplo.ts';
import { foto as deClaude } from '../claude/principal/ejemplo.ts';
import { foto as deLaGuia } from './principal/ejemplo.ts';

const DEL_DESPACHO = '#del-despacho-lateral';
const OFERTAS = ['Probar con una auditoría de ejemplo', 'Abrir la auditoría de ejemplo'];

const titulo = async ({ lee }: Marco) => (await lee('#visor-titulo'))?.texto;
const seVe = async ({ lee }: Marco, cual: string) => (await lee(cual))?.seVe === true;
const enLaTabla = `!document.querySelector('#despacho-tabla').ariaBusy && document.querySelector('#visor-titulo').textContent === 'Todas las auditorías'`;

async function susPasos(marco: Marco): Promise<void> {
  const { js, dice, revisa, foto, clicEn, hasta } = marco;
  await js("mostrar('guia')");
  await hasta(`document.querySelector('.paso-guia')`);
  const pasos = await js(() =>
    [...document.querySelectorAll<HTMLElement>('#guia-pasos .paso-guia')]
      .map(uno => uno.dataset.paso)
      .join(),
  );
  dice(
    pasos === 'cuenta,despacho,avisos',
    `al socio no le tocan el papel de prueba ni la primera auditoría (${pasos})`,
  );
  dice(
    (await seVe(marco, '#guia-despues')) &&
      !(await seVe(marco, '#guia-despues-abajo')) &&
      !(await seVe(marco, '.guia-pie')),
    'con tres pasos, «Terminar después» está una vez, arriba, sin un renglón vacío abajo',
  );
  await revisa('los primeros pasos del socio');
  await foto('u-socio-pasos');

  await clicEn('#guia-despues');
  const llega = await hasta(enLaTabla);
  dice(
    llega && (await js('vistaActual')) === 'asistente' && (await seVe(marco, DEL_DESPACHO)),
    `«Terminar después» lo lleva a las de su despacho, no al alta (${await js('vistaActual')}: ${await titulo(marco)})`,
  );
}

/** Lo que lee si su despacho todavía no le enseña ninguna. */
async function susCopias(marco: Marco): Promise<void> {
  const { js, dice, revisa, foto, pon, lee, hasta } = marco;
  await js(`document.querySelector('#visor').scrollTo(0, 0)`);
  await revisa('el socio, en “Todas las auditorías”, sin auditorías en su compu');
  await foto('u-socio-sin-auditorias');
  const CASOS: readonly (readonly [CasoDeCopias, string, string])[] = [
    ['ninguna', 'Todavía ninguna compu', ''],
    ['apagada', 'La copia para el socio está apagada', ''],
    ['sin_red', 'la nube no contesta', 'u-socio-sin-red'],
  ];
  for (const [como, frase, nombre] of CASOS) {
    pon(deLasCopias, { como });
    await js('abrirDespacho({ forzar: true }).then(() => null)');
    await hasta(enLaTabla);
    const tabla = await lee('#despacho-tabla');
    dice(tabla?.seVe && tabla.texto.includes(frase), `${como}: ${tabla?.texto}`);
    if (nombre) await foto(nombre);
  }
  pon(deLasCopias, { como: null });
}

async function elAlta(marco: Marco): Promise<void> {
  const { dice, clicEn, hasta, lee } = marco;
  await clicEn('#nueva-auditoria');
  const cancelar = await lee('#alta-cancelar');
  dice(
    (await marco.js('vistaActual')) === 'alta' && cancelar?.seVe && cancelar.texto === 'Ahora no',
    `«Nueva auditoría» tiene por dónde regresar (${cancelar?.texto})`,
  );
  await clicEn('#alta-cancelar');
  dice(
    await hasta(enLaTabla),
    `y «Ahora no» regresa a las de su despacho (${await titulo(marco)})`,
  );
}

/** Sin auditorías ni un despacho donde verlas. */
async function sinNada(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, lee, pon } = marco;
  pon(deLaNube, { cuenta: 'sin-nube' });
  pon(deLaGuia, { delDespacho: false });
  await js('reiniciarChat(), salirDelDespacho()');
  await js('revisarDelDespacho().then(() => null)');
  await js("mostrar('alta')");
  await clicEn('#alta-cancelar');
  await hasta(`document.querySelector('#visor-vacio').checkVisibility()`);
  const botones = async () => (await lee('#visor-vacio'))?.botones.map(([texto]) => texto) ?? [];
  const suyos = await botones();
  dice(
    (await titulo(marco)) === 'Todavía no hay auditorías' &&
      suyos.filter(uno => !OFERTAS.includes(uno)).join() === 'Nueva auditoría,Abrir Tu cuenta',
    `sin auditorías, el panel dice qué hacer (${suyos.join(', ')})`,
  );
  const chat = await js(() => {
    const cabeza = document.querySelector('#chat-cabeza h2')!;
    const estado = document.querySelector('#texto-estado')!;
    return {
      entera: cabeza.scrollWidth <= cabeza.clientWidth + 1,
      estado: estado.checkVisibility() && estado.textContent,
      dice: document.querySelector('#mensajes')!.textContent!.trim(),
    };
  });
  dice(
    chat.dice.includes('Cuando des de alta una auditoría') &&
      !chat.dice.includes('Elige una auditoría') &&
      chat.entera &&
      chat.estado === 'Sin auditoría',
    `y el chat también, con su cabeza entera ${JSON.stringify(chat)}`,
  );
  pon(deLaNube, { cuenta: 'auxiliar' });
  await js('revisarDelDespacho().then(() => null)');
  await hasta(`!document.querySelector('#vacio-cuenta').checkVisibility()`);
  const delAuxiliar = await botones();
  dice(
    delAuxiliar.filter(uno => !OFERTAS.includes(uno)).join() === 'Nueva auditoría',
    `a quien ya es de un despacho no se le pide otra invitación (${delAuxiliar.join(', ')})`,
  );
}

async function alConectarse(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, pon, app } = marco;
  pon(deLaNube, { cuenta: 'sin-nube' });
  pon(deLaGuia, { momento: 'despacho' });
  await js('revisarDelDespacho().then(() => null)');
  const antes = await seVe(marco, DEL_DESPACHO);
  await js("mostrar('guia')");
  const paso = '[data-paso="despacho"]';
  await hasta(`document.querySelector('${paso} .campo')`);
  await clicEn(`${paso} .campo`);
  await app.ventana.escribir(`inv_${'Ejemplo0'.repeat(3)}.llave-de-ejemplo`);
  pon(deLaNube, { cuenta: 'socio' });
  await clicEn(`${paso} .boton-acento`);
  const entro = await hasta(`!document.querySelector('${DEL_DESPACHO}').hidden`, 5000);
  dice(!antes && entro, 'con su invitación, las de su despacho están a la mano al momento');
}

async function sinClaude(marco: Marco): Promise<void> {
  const { js, dice, hasta, lee, pon } = marco;
  pon(deClaude, { familia: 'sin_cuenta' });
  await js("mostrar('conexion')");
  await hasta(`document.querySelector('#conexion-sin-cuenta').checkVisibility()`);
  const sin = await lee('#conexion-sin-cuenta');
  const continuar = await js(() =>
    document.querySelector('#conexion-continuar')!.matches('[aria-disabled="true"], :disabled'),
  );
  dice(
    continuar && sin?.seVe && sin.texto === 'Ver las auditorías sin conectarla',
    `sin su cuenta de Claude no se queda afuera (${sin?.texto})`,
  );
}

export const socio = recorrido(
  { nombre: 'socio', etiqueta: 'u', sinAuditoria: true },
  async marco => {
    const { pon, parte } = marco;
    pon(deLaNube, { cuenta: 'socio' });
    pon(deLaGuia, { momento: 'socio', marcas: {}, delDespacho: true });
    pon(deLasLeyes, { eleccion: 'fiscal' });
    await parte('sus pasos', () => susPasos(marco));
    await parte('sus copias', () => susCopias(marco));
    await parte('el alta', () => elAlta(marco));
    await parte('sin nada', () => sinNada(marco));
    await parte('al conectarse', () => alConectarse(marco));
    await parte('sin Claude', () => sinClaude(marco));
  },
);
