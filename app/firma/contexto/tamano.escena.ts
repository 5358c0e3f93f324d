// El giro de la empresa contra las de su tamaño: de dónde sale, la única pregunta mientras no se sabe, y cambiarlo.

import { crearBloques, igual } from '../../../photo/bloques.ts';
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { forma } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import type { VisorRecord } from '../../cimientos/panel/comun/registro.ts';
import { ejemplo, type Momento } from './comun/ejemplo.ts';

const SECTOR = '#contexto-sector';
const PREGUNTA = '.contexto-tamano-fila';
const CAMBIAR = '.contexto-tamano-cambiar';
const SU_TAMANO =
  'Su tamaño: empresas de 11 a 50 personas (de la nómina timbrada, 23 personas en promedio al mes). Cambiar';
const OTRA = { empresa: 'Otra Empresa de Prueba' };
const opcion = (estrato: string) => `${PREGUNTA} [data-valor="${estrato}"]`;

export const tamano = recorrido({ nombre: 'tamano' }, async marco => {
  const { clicEn, dice, foto, js, lee, revisa } = marco;
  const { leeBloque, pinta, pintaCopia, traer } = crearBloques(marco);
  const ver = (momento: Momento, mas: Pick<Partial<VisorRecord>, 'empresa'> = {}) =>
    pinta(SECTOR, { contexto: ejemplo(momento) }, mas);

  const leer = async () => {
    const { filas = [] } = (await leeBloque(SECTOR)) ?? {};
    const [renglon, cambiar, aviso, mensaje] = await Promise.all(
      ['#contexto-tamano', CAMBIAR, '#contexto-tamano-aviso', '.contexto-tamano-mensaje'].map(
        async cual => {
          const visto = await lee(cual);
          return visto?.seVe ? visto.texto : null;
        },
      ),
    );
    const opciones = await js(() =>
      [...document.querySelectorAll('.contexto-tamano-opciones [role="radio"]')].map(
        una => `${una.textContent}${una.ariaChecked === 'true' ? ' ✓' : ''}`,
      ),
    );
    const [primera] = filas;
    const pregunta = primera?.titulo === 'Su tamaño' ? primera : null;
    return { filas, pregunta, opciones, renglon, cambiar: cambiar !== null, aviso, mensaje };
  };
  /** Lo que se sale de su tarjeta, a los lados. */
  const seSalen = () =>
    js(() =>
      [
        ...document.querySelectorAll(
          '#contexto-tamano, #contexto-sector-filas :is(.chip, .contexto-tamano-opciones)',
        ),
      ]
        .filter(uno => uno.checkVisibility())
        .filter(uno => {
          const suyo = uno.getBoundingClientRect();
          const caja = uno.closest('.fila-lista, #contexto-sector')!.getBoundingClientRect();
          return suyo.left < caja.left - 1 || suyo.right > caja.right + 1;
        })
        .map(uno => uno.textContent!.slice(0, 40)),
    );
  const FORMA =
    /una frase con dos “:”: «(Qué esperar|Qué falta|Su tamaño):|#contexto-tamano-aviso|riel de opciones con una sola/;
  /** Sus frases, su aviso y sus opciones, con la sección a la vista. */
  const bienEscrito = async (que: string, sufijo: string) => {
    const malos = await forma(js, FORMA);
    const porRenglon = await js(() => {
      const tops = [...document.querySelectorAll('.contexto-tamano-opciones > button')].map(uno =>
        Math.round(uno.getBoundingClientRect().top / 4),
      );
      return [...new Set(tops)].map(alto => tops.filter(uno => uno === alto).length);
    });
    marco.crearDice('arreglos8')(
      (await lee(SECTOR))?.seVe && malos.length === 0 && new Set(porRenglon).size <= 1,
      `${que}${enCual(sufijo)}: ninguna frase con dos “:”, su aviso cortado si pasa de cuatro renglones y sus opciones parejas (${porRenglon} ${malos.join(' | ')})`,
    );
  };
  const enCual = (sufijo: string) =>
    sufijo ? ', en la ventana chica y con la letra más grande' : '';

  await ver('tamano');
  const visto = await leer();
  dice(
    visto.renglon === SU_TAMANO && visto.cambiar && visto.aviso === null,
    `su tamaño, en palabras de todos los días, con de dónde sale; también lo de la nómina se corrige con “Cambiar” (${JSON.stringify([visto.renglon, visto.cambiar, visto.aviso])})`,
  );
  const indicadores = visto.filas.map(({ chip, etiquetas }) => [chip, etiquetas.join(' ')]);
  dice(
    igual(
      indicadores.map(([chip]) => chip),
      ['En lo típico', 'En lo típico', 'Arriba de lo típico', 'En lo típico', 'Falta su cifra'],
    ) && indicadores[0]![1] === 'Las de su tamaño: Todo el giro: La empresa: Qué esperar:',
    `cada indicador, primero las de su tamaño y luego todo el giro; la pastilla, contra su tamaño (${JSON.stringify(indicadores)})`,
  );
  const fuente = (await lee('#contexto-sector-fuente'))?.texto;
  dice(
    fuente?.startsWith('Fuente: INEGI, Censos Económicos 2024') &&
      fuente.endsWith(
        'lo típico del giro y de su tamaño los calcula Varemo con sus cifras: no son del INEGI.',
      ),
    `la fuente sigue abajo, como la piden los términos del INEGI, y dice que lo de su tamaño también lo calcula Varemo (${fuente})`,
  );
  await enLasDos(marco, async sufijo => {
    await traer(SECTOR);
    const salen = await seSalen();
    dice(
      salen.length === 0,
      `con su tamaño${enCual(sufijo)}: nada se sale de su tarjeta (${JSON.stringify(salen)})`,
    );
    await bienEscrito('con su tamaño', sufijo);
    await revisa(`El giro de la empresa, con su tamaño${sufijo}`);
    await foto(`tamano-con-su-tamano${sufijo}`);
  });

  await ver('sin_tamano');
  const sin = await leer();
  dice(
    sin.pregunta?.chip === 'Sin su tamaño' &&
      igual(sin.opciones, ['1 a 10', '11 a 50', '51 a 250', 'Más de 250']) &&
      sin.renglon === null &&
      sin.filas.slice(1).every(({ etiquetas }) => etiquetas[0] === 'El giro:'),
    `sin su tamaño, una sola pregunta, primero, con los tamaños del INEGI; y cada indicador, sólo contra todo el giro mientras tanto (${JSON.stringify([sin.pregunta, sin.opciones])})`,
  );
  await enLasDos(marco, async sufijo => {
    await traer(PREGUNTA, 'center');
    const salen = await seSalen();
    dice(
      salen.length === 0,
      `la pregunta${enCual(sufijo)}: sus opciones dentro de su tarjeta (${JSON.stringify(salen)})`,
    );
    await bienEscrito('sin su tamaño', sufijo);
    await revisa(`El giro de la empresa, sin su tamaño${sufijo}`);
    await foto(`tamano-pregunta${sufijo}`);
  });
  // Al agrandarse la ventana, las opciones regresan a su renglón un momento después.
  await marco.hasta(`!document.querySelector('.contexto-tamano-opciones.en-rejilla')`, 5000);
  await clicEn(opcion('2'));
  const elegido = await leer();
  dice(
    igual(await js('tamanoFoto'), ['2']) &&
      elegido.opciones[1] === '11 a 50 ✓' &&
      elegido.mensaje?.includes('Guardado') &&
      elegido.pregunta?.chip === 'Guardado',
    `al elegir “11 a 50”, la elegida, rellena, y “Guardado” mientras el calendario lo trae (${JSON.stringify([await js('tamanoFoto'), elegido.opciones, elegido.mensaje, elegido.pregunta?.chip])})`,
  );
  await traer(PREGUNTA, 'center');
  await foto('tamano-elegido');

  await ver('sin_tamano');
  const espera = await leer();
  dice(
    espera.pregunta?.chip === 'Guardado' && espera.opciones.includes('11 a 50 ✓'),
    `una vuelta del calendario sin lo guardado todavía: se queda “Guardado”, sin regresar la pregunta vacía (${JSON.stringify(espera.opciones)})`,
  );
  await ver('tamano_arriba');
  const llego = await leer();
  dice(
    !llego.pregunta &&
      llego.renglon?.includes('empresas de 11 a 50 personas') &&
      llego.renglon.includes('lo contestó Laura Campos') &&
      llego.cambiar &&
      llego.aviso?.includes('lo de su tamaño sale de su subsector 431'),
    `al llegar en el calendario, la pregunta se va y queda su renglón, con quién lo contestó, “Cambiar” y el aviso de dónde sale lo de su tamaño (${JSON.stringify([llego.renglon, llego.aviso])})`,
  );
  await enLasDos(marco, async sufijo => {
    await traer('#contexto-tamano-aviso', 'center');
    await bienEscrito('con su tamaño desde su subsector', sufijo);
    await revisa(`El giro de la empresa, con su tamaño desde su subsector${sufijo}`);
    await foto(`tamano-aviso${sufijo}`);
  });

  await clicEn(CAMBIAR);
  const abierta = await leer();
  dice(
    abierta.pregunta?.chip === 'Por cambiar' &&
      igual(abierta.pregunta.etiquetas, ['Qué cambia:']) &&
      abierta.opciones.includes('11 a 50 ✓') &&
      !abierta.cambiar,
    `“Cambiar” vuelve a abrir la pregunta, con lo contestado elegido (${JSON.stringify([abierta.pregunta, abierta.opciones])})`,
  );
  await traer(PREGUNTA, 'center');
  await revisa('El giro de la empresa, al cambiar su tamaño');
  await foto('tamano-cambiar');
  await clicEn(opcion('2'));
  const igualQueAntes = await leer();
  dice(
    !igualQueAntes.pregunta && igualQueAntes.cambiar && igual(await js('tamanoFoto'), ['2']),
    `el mismo tamaño otra vez: regresa como estaba, sin guardar (${JSON.stringify(igualQueAntes.filas.map(({ titulo }) => titulo))})`,
  );

  await clicEn(CAMBIAR);
  await js('globalThis.tamanoFotoFalla = true');
  await clicEn(opcion('3'));
  const fallo = await leer();
  await clicEn(opcion('3'));
  const otraVez = await leer();
  dice(
    fallo.opciones.includes('11 a 50 ✓') &&
      fallo.mensaje?.includes('No se pudo guardar') &&
      igual(await js('tamanoFoto'), ['2', '3', '3']) &&
      otraVez.pregunta?.chip === 'Guardado',
    `si no se guardó, lo marcado regresa y volver a elegir sí guarda (${JSON.stringify([fallo.opciones, fallo.mensaje, otraVez.pregunta?.chip])})`,
  );

  await ver('tamano_arriba', OTRA);
  const deOtra = await leer();
  await clicEn(CAMBIAR);
  await ver('tamano_arriba', { empresa: PANEL.empresa });
  const deEsta = await leer();
  dice(
    [deOtra, deEsta].every(una => !una.pregunta && una.cambiar),
    `al cambiar de auditoría, ni “Guardado” ni “Por cambiar” la siguen (${JSON.stringify([deOtra, deEsta].map(({ filas }) => filas[0]?.titulo))})`,
  );

  await pintaCopia(SECTOR, { contexto: ejemplo('sin_tamano') });
  const copia = await leer();
  await pintaCopia(SECTOR, { contexto: ejemplo('tamano_arriba') });
  const contestado = await leer();
  dice(
    copia.filas.length === 5 &&
      !copia.pregunta &&
      contestado.renglon?.includes('lo contestó Laura Campos') &&
      !contestado.cambiar,
    `en la copia del socio, sin preguntar su tamaño; y lo contestado, sin “Cambiar” (${JSON.stringify([copia.filas.map(({ titulo }) => titulo), contestado.renglon])})`,
  );
});
