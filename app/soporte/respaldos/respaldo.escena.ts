// El respaldo de esta compu: al día y probado, atrasado, sin dónde guardarlo, sin poder escribir y sin pasar su prueba.

import { preguntaAlPicar } from '../../../photo/antes.ts';
import { conLateral, enHoja, enLaptop, pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { type CasoDeRespaldo, ejemplo } from './comun/ejemplo.ts';
import { vista } from './comun/vista.ts';
import { foto as delRespaldo } from './principal/ejemplo.ts';

const NO_SE_GUARDO =
  'No se pudo guardar el respaldo en su carpeta: revisa que tu OneDrive esté abierto y con espacio.';

/** La hoja como se lee, y lo que de ella dice su renglón de Configuración. */
const leer = ({ js }: Marco) =>
  js(() => {
    const cuerpo = document.querySelector('#respaldo-cuerpo')!;
    const chips = (en: ParentNode, cuales: string) =>
      [...en.querySelectorAll(cuales)].map(uno => {
        const tono = ['ok', 'warn', 'rojo'].find(suyo => uno.classList.contains(suyo));
        return `${uno.textContent} ${tono ?? ''}`.trim();
      });
    const textoDe = (en: ParentNode, cual: string) => en.querySelector(cual)?.textContent ?? '';
    const renglon = document.querySelector<HTMLElement>('#respaldo-boton')!;
    return {
      seVe: document.querySelector('#respaldo')!.checkVisibility(),
      titulo: textoDe(cuerpo, '.respaldo-estado h3'),
      chips: chips(cuerpo, '.respaldo-estado > .pastillas .chip').join(),
      filas: [...cuerpo.querySelectorAll('.respaldo-fila')].map(fila => ({
        texto: textoDe(fila, '.nota'),
        chip: chips(fila, '.chip').join(),
      })),
      botones: [...cuerpo.querySelectorAll<HTMLButtonElement>('.respaldo-acciones button')]
        .map(uno => {
          const como = `${uno.matches('.boton-acento') ? '*' : ''}${uno.disabled ? ' (apagado)' : ''}`;
          return uno.textContent + como;
        })
        .join(' | '),
      prueba: textoDe(cuerpo, '.respaldo-prueba'),
      abiertos: cuerpo.querySelectorAll('details[open]').length,
      detalle: textoDe(renglon, '#respaldo-estado'),
      tono: renglon.dataset.tono ?? '',
    };
  });

async function enCaso(marco: Marco, caso: CasoDeRespaldo, titulo: string) {
  marco.pon(delRespaldo, { caso, simulacro: null });
  await marco.js('abrirRespaldo()');
  await marco.hasta(
    `document.querySelector('.respaldo-estado h3')?.textContent === ${JSON.stringify(titulo)}`,
  );
  const visto = await leer(marco);
  return { ...visto, eseTitulo: visto.titulo === titulo };
}

async function alDia(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, revisa, foto } = marco;
  const hoja = await enCaso(marco, 'al_dia', 'Tus auditorías están respaldadas');
  dice(
    hoja.seVe &&
      hoja.eseTitulo &&
      hoja.chips === 'Al día ok' &&
      hoja.filas.length === 2 &&
      /^Hoy a las? .+ · 14 copias · 202 MB$/.test(hoja.filas[0]!.texto) &&
      hoja.botones === 'Probar el respaldo | Respaldar ahora*' &&
      hoja.abiertos === 0 &&
      /^Hoy a las? /.test(hoja.detalle) &&
      !hoja.tono,
    `el respaldo al día: cuándo fue el de cada auditoría, sin color en Configuración (${hoja.filas[0]?.texto}; ${hoja.detalle})`,
  );
  await revisa('el respaldo al día');
  await foto('respaldo-al-dia');

  await clicEn('.respaldo-acciones .boton-texto');
  await pantalla(marco, 'respaldo-pregunta', '¿Probar el respaldo');
  await clicEn('#respaldo .pregunta-quita .boton-acento');
  await hasta(`document.querySelector('.respaldo-prueba')?.textContent`);
  const { prueba } = await leer(marco);
  dice(
    prueba.startsWith('El respaldo sirve') &&
      prueba.includes('412 archivos iguales a como estaban') &&
      prueba.endsWith('Esa carpeta ya se borró.'),
    `«Probar el respaldo» lo regresa aparte, sale completo y borra esa carpeta (${prueba})`,
  );
  await js(() => document.querySelector('.respaldo-prueba')?.scrollIntoView({ block: 'center' }));
  await foto('respaldo-prueba');

  const PREGUNTA = '#respaldo-cuerpo .pregunta-quita';
  await preguntaAlPicar(marco, '.respaldo-acciones .boton-acento', PREGUNTA, 'Respaldar ahora', {
    dice: ['No gasta de tu límite'],
    sinAsistente: true,
  });
  await marco.app.ventana.tecla('Escape');
  dice(
    (await hasta(`!document.querySelector('${PREGUNTA}')`)) &&
      (await marco.lee('.respaldo-acciones'))?.seVe,
    'Escape en una pregunta es su “Cancelar”: la hoja sigue abierta',
  );
}

async function conProblemas(marco: Marco): Promise<void> {
  const { dice, revisa, foto } = marco;
  const atrasado = await enCaso(marco, 'atrasado', 'Hay un respaldo atrasado');
  dice(
    atrasado.eseTitulo &&
      atrasado.chips.endsWith(' warn') &&
      atrasado.filas.some(
        ({ texto, chip }) =>
          chip.endsWith(' warn') && texto.includes('Varemo lo intenta otra vez solo'),
      ) &&
      atrasado.tono === 'amarillo' &&
      atrasado.detalle.startsWith('Atrasado:'),
    `atrasado: en amarillo, en la hoja y en Configuración (${atrasado.detalle})`,
  );
  await revisa('el respaldo atrasado');
  await foto('respaldo-atrasado');

  const sinDonde = await enCaso(
    marco,
    'sin_onedrive',
    'Sin respaldo: esta compu no tiene OneDrive',
  );
  dice(
    sinDonde.eseTitulo &&
      sinDonde.chips.endsWith(' rojo') &&
      sinDonde.botones === 'Elegir dónde…*' &&
      sinDonde.tono === 'rojo' &&
      sinDonde.detalle === 'Sin OneDrive',
    `sin OneDrive: en rojo, y lo único que se puede es elegir dónde (${sinDonde.botones})`,
  );
  await revisa('el respaldo sin OneDrive');
  await foto('respaldo-sin-onedrive');

  const noEsta = await enCaso(marco, 'ya_no_esta', 'Un respaldo no pasó la prueba');
  const [primera, segunda] = noEsta.filas;
  dice(
    noEsta.eseTitulo &&
      noEsta.chips === 'No pasó rojo' &&
      noEsta.tono === 'rojo' &&
      noEsta.detalle === 'No pasó la prueba' &&
      primera?.texto === 'Su último respaldo ya no está en su carpeta.' &&
      primera.chip.endsWith(' rojo') &&
      segunda?.chip === 'Al día ok' &&
      noEsta.prueba.startsWith('El respaldo no pasó la prueba') &&
      noEsta.prueba.endsWith(
        'El respaldo que se guardó ya no está en su carpeta. Pica “Respaldar ahora” para guardar uno nuevo.',
      ) &&
      !noEsta.prueba.includes('Todavía'),
    `el que ya no está en su carpeta deja de decir «Al día»: ${noEsta.titulo} (${JSON.stringify(noEsta.filas)} ${noEsta.prueba})`,
  );
  await enLasDos(marco, async sufijo => {
    await revisa(`el respaldo que ya no está en su carpeta${sufijo}`);
    await foto(`fixapp14-respaldo-ya-no-esta${sufijo}`);
  });
}

/** Con más de cinco, las primeras y cuántas faltan. */
async function conSiete(marco: Marco): Promise<void> {
  const { js, dice, revisa, foto } = marco;
  const [una] = ejemplo();
  const siete = Array.from({ length: 7 }, (_, i) => ({
    ...una!,
    empresa: `Empresa de Ejemplo ${i + 1}`,
  }));
  const visto = await js(suya => {
    window.pintarRespaldo(suya);
    const filas = [...document.querySelectorAll('#respaldo-cuerpo .respaldo-fila')];
    return {
      boton: document.querySelector('#ver-mas-respaldo')?.textContent,
      seVen: filas.filter(fila => fila.checkVisibility()).length,
      todas: filas.length,
    };
  }, vista(siete));
  dice(
    visto.boton === 'Ver 2 más' && visto.seVen === 5 && visto.todas === 7,
    `con siete auditorías se ven cinco, y cuántas faltan (${JSON.stringify(visto)})`,
  );
  await foto('inst-respaldo-ver-mas');
  await enLaptop(marco, async () => {
    const laptop = await js(() => {
      const cuerpo = document.querySelector('#respaldo-cuerpo')!;
      const { top, bottom } = cuerpo.getBoundingClientRect();
      const enteros = [...cuerpo.querySelectorAll('.respaldo-acciones button')].map(uno => {
        const suya = uno.getBoundingClientRect();
        return suya.top >= top - 1 && suya.bottom <= bottom + 1;
      });
      return { enteros, baja: cuerpo.scrollHeight > cuerpo.clientHeight + 1 };
    });
    dice(
      laptop.baja && laptop.enteros.join() === 'true,true',
      `en una laptop ya no caben todas, y sus dos botones siguen enteros (${JSON.stringify(laptop)})`,
    );
    await revisa('La hoja del respaldo, en la ventana de una laptop');
    await foto('fixforma14-respaldo-laptop');
  });
}

/** Un antivirus, o un OneDrive cerrado, no dejó escribirlo: la hoja lo dice en palabras y el código va en su diagnóstico. */
async function sinEscribir(marco: Marco): Promise<void> {
  const { clicEn, hasta, lee, revisa, foto } = marco;
  const dice = marco.crearDice('win14b');
  const { eseTitulo, botones } = await enCaso(
    marco,
    'sin_escribir',
    'Una auditoría no se pudo respaldar',
  );
  const hoja = (await lee('#respaldo-cuerpo'))?.texto ?? '';
  dice(
    eseTitulo &&
      hoja.includes(NO_SE_GUARDO) &&
      !/Error|EPERM/.test(hoja) &&
      botones === 'Mandar diagnóstico | Probar el respaldo | Respaldar ahora*',
    `lo que no se pudo guardar, en palabras y con su diagnóstico (${botones})`,
  );
  await revisa('el respaldo que no se pudo guardar');
  await foto('win14b-respaldo-falla');
  await clicEn('.respaldo-diagnostico');
  await hasta("!document.querySelector('#diagnostico-mandar').disabled");
  const [nombre, falla, todo] = [
    await lee('#diagnostico .hoja-nombre'),
    await lee('#diagnostico .diagnostico-falla'),
    await lee('#diagnostico-contenido'),
  ];
  dice(
    nombre?.texto.startsWith('El respaldo de esta compu') &&
      falla?.texto === NO_SE_GUARDO &&
      todo?.texto.includes('EPERM al crear') &&
      todo.texto.includes('no se pudo escribir en su carpeta'),
    `su diagnóstico sí dice por qué, con su código (${falla?.texto.slice(0, 60)}…)`,
  );
  await revisa('el diagnóstico del respaldo');
  await foto('win14b-respaldo-diagnostico');
  await clicEn('#diagnostico .hoja-atras');
}

export const elRespaldo = recorrido({ nombre: 'respaldo', etiqueta: 'h' }, marco =>
  conLateral(marco, () =>
    enHoja(marco, '#respaldo-boton', 'respaldo', async () => {
      await alDia(marco);
      await conSiete(marco);
      await conProblemas(marco);
      await sinEscribir(marco);
    }),
  ),
);
