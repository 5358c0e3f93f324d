// La nota de revisión de donde salió un pendiente: se lee sobre él, en su parte, con lo que cita; se sigue, se
// copia y se guarda en Word.
import { readFile, rm } from 'node:fs/promises';
import type { Copia } from '../../../photo/copiar.ts';
import { deUnPapel } from '../../../photo/ejemplo_pendientes.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as portapapeles } from '../../asistente/chat/principal/ejemplo.ts';
import { foto as deNotas, ORIGEN } from './principal/ejemplo.ts';

const TITULO = 'Nota de revisión: Revisión de bancos';
const REGISTRO = 'Registro de la prueba desde cero: Revisión de bancos';
const TIENE = {
  titulos: 5,
  celdas: 10,
  saltos: 1,
  pasos: 3,
  adentro: 2,
  cursivas: 1,
  tachados: 1,
  citas: 1,
  reglas: 1,
};
const ETIQUETAS = ['Pedir al cliente:', 'Sacar nosotros de su sistema:', 'Decide el encargado:'];
const LIGAS = [
  'Abrir con su programa | Revisión de bancos',
  'Abrir con su programa | Estado de cuenta diciembre',
  'Leer esta nota aquí | el registro de su corrida',
];
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

const leerla = ({ js }: Marco) =>
  js(() => {
    const cuerpo = document.getElementById('nota-cuerpo')!;
    const textos = (que: string) =>
      [...cuerpo.querySelectorAll(que)].map(uno => uno.textContent.replace(/\s+/g, ' ').trim());
    const cuantos = (que: string) => cuerpo.querySelectorAll(que).length;
    const dice = (id: string) => document.getElementById(id)!.textContent.trim();
    const lugar = document.getElementById('nota-lugar') as HTMLDetailsElement;
    const buscada = cuerpo.querySelector('.parte-buscada');
    const escala = Number.parseFloat(getComputedStyle(cuerpo).fontSize) / 16;
    const flecha = document.getElementById('nota-atras')!;
    return {
      sobre: ['nota', 'pendiente'].every(id => document.getElementById(id)!.checkVisibility()),
      titulo: dice('nota-titulo'),
      donde: dice('nota-donde'),
      ubicacion: dice('nota-ubicacion'),
      plegada: lugar.checkVisibility() && !lugar.open,
      partes: textos('.titulo'),
      tiene: {
        titulos: cuantos('th'),
        celdas: cuantos('td'),
        saltos: cuantos('td br'),
        pasos: cuantos('ol > li'),
        adentro: cuantos('ol li ul > li'),
        cursivas: cuantos('em'),
        tachados: cuantos('del, s'),
        citas: cuantos('blockquote'),
        reglas: cuantos('hr'),
      },
      marcas: cuerpo.textContent.match(/\*\*|<br>|\]\(|~~|<!--|no se edita a mano/g) ?? [],
      etiquetas: [...cuerpo.querySelectorAll('ol > li')].map(
        li => li.querySelector('strong, b, .etiqueta')?.textContent ?? '',
      ),
      ligas: [...cuerpo.querySelectorAll<HTMLElement>('.cita-de-nota')].map(
        liga => `${liga.title} | ${liga.textContent}`,
      ),
      iconos: [...cuerpo.querySelectorAll('.cita-de-nota[title^="Abrir"]')].every(liga => {
        const suyo = liga.querySelector('svg');
        return suyo !== null && suyo.getBoundingClientRect().height <= 17 * escala;
      }),
      sinLiga: textos('.codigo'),
      parte: buscada?.textContent ?? '',
      aPixeles: Math.round(
        (buscada?.getBoundingClientRect().top ?? -1) - cuerpo.getBoundingClientRect().top,
      ),
      alFinal:
        cuerpo.scrollTop > 0 && cuerpo.scrollHeight - cuerpo.clientHeight - cuerpo.scrollTop <= 2,
      alto: cuerpo.clientHeight,
      atras: flecha.checkVisibility() ? flecha.title : '',
      mensaje: dice('nota-mensaje'),
    };
  });

/** Sus celdas, listas, negritas, cursivas, tachados, citas y reglas, en la hoja y en lo que se pega. */
const mismoFormato = ({ js }: Marco, html: string) =>
  js(copiado => {
    const partes = (raiz: Element) => {
      const textos = (que: string) =>
        [...raiz.querySelectorAll(que)].map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
      return JSON.stringify([
        [...raiz.querySelectorAll('th, td')].map(uno => `${uno.localName} ${uno.textContent}`),
        [...raiz.querySelectorAll('li')].map(li => {
          const suyo = li.cloneNode(true) as Element;
          for (const lista of suyo.querySelectorAll('ul, ol')) lista.remove();
          const lista = li.parentElement as HTMLOListElement;
          return `${lista.localName} ${lista.start ?? 1} ${suyo.textContent!.trim()}`;
        }),
        ...['strong, b, h1, h2, h3, h4, .titulo', 'em, i', 'del, s', 'blockquote', 'hr'].map(
          textos,
        ),
      ]);
    };
    const pegado = new DOMParser().parseFromString(copiado, 'text/html').body;
    // El título, que en la hoja va arriba.
    const titulo = pegado.querySelector('p, h1, h2, h3');
    titulo?.remove();
    const enLaHoja = partes(document.getElementById('nota-cuerpo')!);
    return { titulo: titulo?.textContent, igual: enLaHoja === partes(pegado) };
  }, html);

export const notas = recorrido({ nombre: 'notas' }, async marco => {
  const { app, js, dice, panel, clicEn, hasta, pon, revisa, foto } = marco;
  const abierta = (titulo: string) =>
    hasta(`document.getElementById('nota-titulo').textContent === ${JSON.stringify(titulo)}`);
  const dicho = (empieza: string) =>
    hasta(
      `document.getElementById('nota-mensaje').textContent.startsWith(${JSON.stringify(empieza)})`,
      30_000,
    );
  await panel({ pendientes: deUnPapel({ P3: { origen: ORIGEN } }) });
  await clicEn('#lista-pendientes .plegable-boton');
  await clicEn('[data-pendiente="P3"] .boton-titulo');
  const rotulo = await js(
    () =>
      [...document.querySelectorAll('#pendiente dt')].find(
        dt => dt.textContent === 'La nota de revisión',
      )?.nextElementSibling?.textContent,
  );
  dice(
    rotulo === 'Revisión de bancos, apartado 2',
    `la nota, por su nombre y la parte de la que habla, no por su archivo: ${rotulo}`,
  );
  await clicEn('#pendiente dd > .liga');
  await abierta(TITULO);
  const visto = await leerla(marco);
  await enLasDos(marco, async sufijo => {
    await revisa(`una nota de revisión${sufijo}`);
    await foto(`nota-revision${sufijo}`);
  });

  dice(visto.sobre, 'se lee en la aplicación, sobre el pendiente, que sigue abajo');
  dice(
    visto.titulo === TITULO &&
      visto.donde === '' &&
      visto.plegada &&
      visto.ubicacion === 'en entregas › 500 EFECTIVO EN CAJA Y BANCOS › 2026',
    `con su título, y dónde está, plegado: ${visto.ubicacion}`,
  );
  dice(
    igual(visto.partes, [
      '1. Qué cambió contra el original',
      '2. Lo que falta',
      '3. Lo que no se pudo verificar',
    ]),
    `sus ${visto.partes.length} partes, sin repetir el título`,
  );
  dice(
    igual(visto.tiene, TIENE) && visto.marcas.length === 0 && igual(visto.etiquetas, ETIQUETAS),
    `con su formato, sin marcas a la vista, y en negritas de qué es cada cosa: ${visto.etiquetas.join(' · ')}`,
  );
  dice(
    igual(visto.ligas, LIGAS) &&
      visto.iconos &&
      igual(visto.sinLiga, ['Auxiliar de bancos enero.xlsx']),
    `lo que cita se pica, cada archivo con su icono (${visto.ligas.length}); lo que no existe, no`,
  );
  dice(
    visto.parte === '2. Lo que falta' &&
      visto.aPixeles >= 0 &&
      (visto.aPixeles < 60 || (visto.alFinal && visto.aPixeles < visto.alto - 40)),
    `en la parte de la que habla el pendiente, marcada: ${visto.parte} (a ${visto.aPixeles} px)`,
  );

  pon(deNotas, { abiertos: [] });
  await clicEn('#nota-cuerpo td .cita-de-nota');
  dice(
    (await dicho('Lo abrí con su programa.')) &&
      igual(deNotas.abiertos, ['Estado de cuenta diciembre.pdf']),
    `un documento se abre con su programa: ${deNotas.abiertos}`,
  );
  await clicEn('#nota-cuerpo > p:last-of-type .cita-de-nota');
  await abierta(REGISTRO);
  const ligada = await leerla(marco);
  dice(
    ligada.titulo === REGISTRO &&
      ligada.atras === `Volver a “${TITULO}”` &&
      ligada.tiene.celdas === 4,
    `otra nota se lee en la misma hoja, con cómo volver: ${ligada.titulo}`,
  );
  const registro = (await marco.lee('#nota-cuerpo'))?.texto ?? '';
  marco.crearDice('v')(
    !/\d{8}-\d{6}/.test(registro) && registro.includes('9 de octubre, de 9:31 a 9:58'),
    `una corrida se dice por su fecha y su hora, sin su número (${registro.slice(0, 90)})`,
  );
  await revisa('la nota que cita otra');
  await foto('nota-ligada');
  await clicEn('#nota-atras');
  await abierta(TITULO);
  const { atras } = await leerla(marco);
  dice(atras.startsWith('Regresar a '), `y de la primera, se regresa al pendiente: ${atras}`);

  portapapeles.copiado = null;
  await clicEn('#nota-copiar');
  const copio = await dicho('Copiada con su formato: pégala en tu correo o en un documento.');
  const { texto = '', html = '' } = (portapapeles.copiado as Copia | null) ?? {};
  const pegada = await mismoFormato(marco, html);
  dice(
    copio &&
      texto.startsWith(`${TITULO}\n`) &&
      texto.includes('Hoja\tCelda\tAntes\tDespués\tFuente') &&
      texto.includes('1. Pedir al cliente:\n   • el contrato') &&
      !/\*\*|~~|<br>|<!--/.test(texto) &&
      !/_DEL LEGAJO|EFECTIVO EN CAJA|\(AGENTE\)/.test(texto + html) &&
      pegada.titulo === TITULO &&
      pegada.igual,
    `se copia entera, en texto y con su formato: ${texto.split('\n').length} renglones`,
  );

  const documento = `${app.prefijo}-nota.docx`;
  await rm(documento, { force: true });
  await clicEn('#nota-word');
  const guardo = await dicho('Guardada en Word: ahí está, lista para el legajo.');
  const bytes = await readFile(documento).catch(() => Buffer.alloc(0));
  dice(
    guardo &&
      bytes.length > 1500 &&
      bytes.subarray(0, 2).toString() === 'PK' &&
      bytes.includes('word/document.xml'),
    `en Word queda un documento de verdad (${bytes.length} bytes)`,
  );
  await foto('nota-word');

  await app.ventana.tecla('Escape');
  dice(
    await hasta(
      `!document.getElementById('nota').checkVisibility() && document.getElementById('pendiente').checkVisibility()`,
    ),
    'Escape cierra la nota y deja el pendiente',
  );
});
