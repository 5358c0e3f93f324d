// Las leyes y las normas: su hoja, con los estados que van siempre y lo que falta, sus novedades leídas como
// nota, y una cita por verificar.
import { readFile, rm } from 'node:fs/promises';
import { faltaParaLeer } from '../../../photo/botones_foto.ts';
import { conLateral, enHoja } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { tarjetaDe } from '../../dudas/tarjetas/principal/leer.ts';
import { edicionDe, tipoDe } from './comun/libros.ts';
import type { LawsState, Mia } from './comun/registros.ts';
import { foto as abierto } from './principal/ejemplo.ts';

const libro = (id: string, nombre: string, dias: number): Mia => ({
  id: id.repeat(12),
  nombre,
  archivo: `${id.repeat(12)} - ${nombre}`,
  tipo: tipoDe(nombre),
  edicion: edicionDe(nombre),
  sha256: id.repeat(64),
  subido: new Date(Date.now() - dias * 86_400_000).toISOString(),
});
const hueco = (estado: string, nombre: string, corto: string, fecha?: string) => ({
  estado,
  nombre,
  corto,
  ...(fecha ? { motivo: 'atrasada' as const, fecha } : { motivo: 'falta' as const }),
});

const BAJADAS: Partial<LawsState> = {
  eleccion: 'fiscal',
  estados: 'todos',
  texto: 'Al día · revisadas hoy a las 7:03 a. m.',
  corto: 'Al día · hoy 7:03 a. m.',
  resumen: { archivo: 'novedades.md' },
  ocupa: 'Ocupan 627 MB en tu compu.',
  mias: [
    libro('a', 'NIF 2026.pdf', 2),
    libro('b', 'Normas Internacionales de Auditoría 2025.pdf', 5),
  ],
  sinNif: null,
  sinNia: null,
  huecos: [
    hueco('chiapas', 'Chiapas', 'Código Fiscal', '2023-06-10'),
    hueco('coahuila', 'Coahuila', 'Código Civil', '2024-02-01'),
    hueco('tabasco', 'Tabasco', 'Ley de Ingresos 2026'),
  ],
};

const PREGUNTA = {
  id: 'Q9',
  tipo: 'si_no',
  estado: 'abierta',
  titulo: 'Confirmaciones',
  pregunta: '¿Mando la confirmación a los diez clientes más grandes, como pide la NIA 505?',
  recomendacion: 'Sí: las confirmaciones se mandan desde el despacho.',
};

export const leyes = recorrido({ nombre: 'leyes' }, async marco => {
  const { app, js, dice, crearDice, panel, pon, parte, clicEn, hasta, lee, revisa, foto } = marco;
  const traer = (donde: string, block: 'start' | 'center' | 'end') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);
  await panel({ preguntas: [tarjetaDe(PREGUNTA)] });
  const deEstaCompu = await js<LawsState>('varemo.leyes()');
  const abre = (cambio: Partial<LawsState>) =>
    js(estado => window.probarLeyes(estado), { ...deEstaCompu, ...BAJADAS, ...cambio });

  await parte('la hoja', async () => {
    await conLateral(marco, () => enHoja(marco, '#leyes-boton', 'leyes', async () => {}));
    await abre({});
    await enLasDos(marco, async sufijo => {
      await revisa(`«Leyes y normas»${sufijo}`);
      await foto(`leyes-ajustes${sufijo}`);
    });
    const hora = await js(() => {
      const estado = document.querySelector('#leyes-estado')!;
      const paseo = document.createTreeWalker(estado, NodeFilter.SHOW_TEXT);
      while (paseo.nextNode()) {
        const texto = paseo.currentNode as Text;
        const donde = texto.data.indexOf('7:03');
        if (donde < 0) continue;
        const suyo = document.createRange();
        suyo.setStart(texto, donde);
        suyo.setEnd(texto, donde + '7:03 a. m.'.length);
        const renglones = new Set([...suyo.getClientRects()].map(({ top }) => Math.round(top)));
        return {
          junta: texto.data.includes('7:03\u00a0a.\u00a0m.'),
          renglones: renglones.size,
        };
      }
      return null;
    });
    crearDice('v')(
      hora?.junta && hora.renglones === 1,
      `la hora nunca se parte en dos renglones ${JSON.stringify(hora)}`,
    );
    await traer('#tc-bloque', 'center');
    const [fecha, valor] = [await lee('#tc-fecha'), await lee('#tc-valor')];
    crearDice('g2b')(
      fecha?.seVe &&
        fecha.texto === 'Un dólar, en el DOF del 23 de octubre de 2026' &&
        valor?.texto === '$18.4512',
      `el tipo de cambio del día, con su fecha (${fecha?.texto}: ${valor?.texto})`,
    );
    await foto('leyes-tipo-cambio');
    const discreto = await js(() => {
      const boton = document.querySelector('#leyes-huecos-ver')!;
      const { backgroundColor, backgroundImage, boxShadow, color } = getComputedStyle(boton);
      const { borderTopColor, borderTopWidth, borderTopStyle } = getComputedStyle(boton);
      const borde = { borderTopColor, borderTopWidth, borderTopStyle };
      return {
        clases: boton.className,
        estilo: { backgroundColor, backgroundImage, boxShadow, color, ...borde },
      };
    });
    const sobra = faltaParaLeer(discreto.estilo);
    dice(
      /\bver-(?:mas|menos)\b/.test(discreto.clases) && !sobra,
      `“Ver cuáles” va discreto, como “Ver más” (${sobra ?? discreto.clases})`,
    );
    await clicEn('#leyes-huecos-ver');
    await traer('#leyes-huecos', 'center');
    const faltan = await lee('#leyes-huecos-lista');
    dice(
      ['Chiapas', 'Coahuila', 'Tabasco'].every(estado => faltan?.texto.includes(estado)),
      `“Ver cuáles”: las que faltan o pueden ir atrasadas (${faltan?.texto})`,
    );
    await foto('leyes-huecos');
    await traer('#mias-bloque', 'end');
    const mias = await lee('#mias-lista');
    dice(
      mias?.texto.includes('NIF · edición 2026') && mias.texto.includes('NIA · edición 2025'),
      `las normas que subió el despacho, cada una con cuál es (${mias?.texto})`,
    );
    await revisa('las normas del despacho');
    await foto('leyes-mias');

    await abre({
      estados: ['sonora'],
      obligatorios: ['jalisco'],
      mias: [],
      huecos: [],
      sinNif: deEstaCompu.sinNif,
    });
    const estados = await js(() => {
      const botones = [...document.querySelectorAll<HTMLButtonElement>('#leyes-estados button')];
      const como = (estado: string) => {
        const boton = botones.find(uno => uno.textContent === estado);
        return [boton?.ariaPressed, boton?.matches(':disabled, [aria-disabled="true"]')].join();
      };
      const opciones = [...document.querySelectorAll('#leyes-eleccion button')];
      return {
        jalisco: como('Jalisco'),
        sonora: como('Sonora'),
        eleccion: opciones.map(uno => uno.textContent).join(),
      };
    });
    const sinNif = await lee('#mias-sin-nif');
    dice(
      estados.jalisco === 'true,true' &&
        estados.sonora === 'true,false' &&
        estados.eleccion === 'Fiscales y laborales,Con jurisprudencia' &&
        sinNif?.seVe &&
        sinNif.texto.includes('por verificar'),
      `en Leyes y normas: sin «Apagadas», los estados que audita el despacho van siempre (no se quitan) y sin las NIF del despacho lo dice (${JSON.stringify(estados)})`,
    );
    await revisa('«Leyes y normas», sin las NIF');
    await foto('leyes-obligatorias');
  });

  await parte('las novedades', async () => {
    const notas = crearDice('notas');
    const WORD = `${app.prefijo}-novedades.docx`;
    await rm(WORD, { force: true });
    await clicEn('#leyes-novedades');
    await hasta(`document.querySelector('#nota').checkVisibility()`);
    const nota = await js(() => {
      const cuerpo = document.querySelector('#nota-cuerpo')!;
      const textos = (que: string) => [...cuerpo.querySelectorAll(que)].map(uno => uno.textContent);
      const dicho = (id: string) => document.getElementById(id)!.textContent;
      return {
        encima: !document.querySelector<HTMLElement>('#leyes')!.hidden,
        titulo: dicho('nota-titulo'),
        donde: dicho('nota-donde'),
        ligas: textos('.cita-de-nota'),
        negritas: textos('li strong, li b'),
        marcas: /\*\*|\]\(/.test(cuerpo.textContent!),
      };
    });
    notas(
      nota.encima &&
        nota.titulo === 'Novedades del 7 de octubre de 2026' &&
        nota.donde === 'Leyes y normas',
      `las novedades se leen como toda nota, encima de la hoja de las leyes: ${nota.titulo}`,
    );
    notas(
      nota.ligas.join() === 'Liga oficial,Liga oficial,Liga oficial' &&
        nota.negritas.length === 3 &&
        !nota.marcas &&
        (await lee('#nota-word'))?.seVe,
      `con sus negritas y sus ${nota.ligas.length} ligas oficiales, sin marcas, y con “En Word” (${nota.negritas.join(', ')})`,
    );
    await revisa('las novedades de las leyes');
    await foto('novedades');
    pon(abierto, { abiertas: [] });
    await clicEn('#nota-cuerpo .cita-de-nota');
    await hasta(`document.querySelector('#nota-mensaje').textContent`);
    notas(
      abierto.abiertas.length === 1 &&
        abierto.abiertas[0]!.startsWith('https://www.diputados.gob.mx/'),
      `una liga oficial se abriría en el navegador (en las fotos no se abre): ${abierto.abiertas}`,
    );
    await clicEn('#nota-word');
    const dijo = await hasta(
      `document.querySelector('#nota-mensaje').textContent === 'Guardada en Word: ahí está, lista para el legajo.'`,
      33_000,
    );
    const word = await readFile(WORD).catch(() => Buffer.alloc(0));
    notas(
      dijo &&
        word.length > 1500 &&
        word.subarray(0, 2).toString() === 'PK' &&
        word.includes('word/document.xml'),
      `“En Word” las guarda como documento (${word.length} bytes)`,
    );
    await clicEn('#nota-atras');
    notas(
      (await lee('#nota'))?.seVe === false && (await lee('#leyes'))?.seVe,
      'con su flecha se vuelve a la hoja de las leyes',
    );
    await clicEn('#leyes-cerrar');
  });
});
