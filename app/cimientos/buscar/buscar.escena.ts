// Buscar en todo Varemo: con su atajo, agrupado, y hasta la palabra escogida en el glosario ya filtrado.
import { CON_PENDIENTES, conAuditorias, DEL_DESPACHO } from '../../../photo/ejemplos.ts';
import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';

const AUDITORIAS = /^Auditorías · \d+$/;
const GLOSARIO = /^Glosario · \d+$/;
const NADA = 'xyzwq';

export const buscar = recorrido({ nombre: 'buscar', etiqueta: 'nav' }, async marco => {
  const { js, app, dice, panel, clicEn, tecla, hasta, lee, revisa, foto } = marco;
  await panel();
  await conAuditorias(js, [...DEL_DESPACHO, CON_PENDIENTES[1]!]);
  const escribir = async (caja: string, texto: string) => {
    await clicEn(caja);
    await js(cual => document.querySelector<HTMLInputElement>(cual)!.select(), caja);
    await app.ventana.escribir(texto);
  };
  const halladas = () =>
    js(() => {
      const textos = (donde: Element, que: string) =>
        [...donde.querySelectorAll(que)].map(uno => uno.textContent!);
      const hoja = document.querySelector('#buscar-resultados')!;
      return {
        grupos: [...hoja.querySelectorAll('.buscar-grupo')].map(grupo => ({
          etiqueta: grupo.querySelector('.etiqueta')!.textContent!,
          titulos: textos(grupo, '.buscar-item b'),
        })),
        elegido: textos(hoja, '[aria-selected="true"] b')[0] ?? null,
        sinNota: document.querySelector<HTMLElement>('#buscar-nota')!.hidden,
      };
    });

  await tecla('k');
  const conFoco = await hasta(
    `document.querySelector('#buscar').checkVisibility() && document.activeElement.id === 'buscar-caja'`,
  );
  const atajo = app.plataforma === 'darwin' ? '⌘K' : 'Ctrl+K';
  dice(conFoco, `${atajo} abre “Buscar”, con el cursor en su caja`);
  await pantalla(marco, 'buscar', 'Busca en tus auditorías, los papeles y los pendientes');

  await app.ventana.escribir('prueba');
  await hasta(`document.querySelector('#buscar-resultados [aria-selected="true"]')`);
  const prueba = await halladas();
  const [primero] = prueba.grupos;
  dice(
    AUDITORIAS.test(primero?.etiqueta ?? '') &&
      primero!.titulos.includes('Empresa Prueba') &&
      prueba.elegido === primero!.titulos[0] &&
      prueba.sinNota,
    `encuentra la auditoría, agrupado y con el primero elegido (${JSON.stringify(prueba)})`,
  );
  await enLasDos(marco, async sufijo => {
    await revisa(`Buscar, con lo que encontró${sufijo}`);
    await foto(`nav-buscar${sufijo}`);
  });
  await escribir('#buscar-caja', NADA);
  await pantalla(marco, 'buscar-sin-nada', `No encontré “${NADA}”. Prueba con otra palabra.`);

  const { terminos } = await js<{ terminos: { termino: string }[] }>('varemo.glosario()');
  const [palabra = ''] = terminos
    .map(({ termino }) => termino)
    .sort((a, b) => a.localeCompare(b, 'es', { sensitivity: 'base' }));
  await escribir('#buscar-caja', palabra);
  await hasta(`document.querySelector('#buscar-resultados .buscar-item')`);
  const { grupos } = await halladas();
  dice(
    palabra !== '' && grupos.some(({ etiqueta }) => GLOSARIO.test(etiqueta)),
    `también las palabras del glosario (“${palabra}”: ${grupos.map(({ etiqueta }) => etiqueta).join(', ')})`,
  );
  const antes = grupos.slice(
    0,
    grupos.findIndex(({ etiqueta }) => GLOSARIO.test(etiqueta)),
  );
  for (const _ of antes.flatMap(({ titulos }) => titulos)) await app.ventana.tecla('ArrowDown');
  await app.ventana.tecla('Enter');
  await hasta(`document.querySelector('#glosario').checkVisibility()`);
  const delGlosario = () =>
    js(() => ({
      buscarCerrado: !document.querySelector('#buscar')!.checkVisibility(),
      abierto: document.querySelector('#glosario')!.checkVisibility(),
      caja: document.querySelector<HTMLInputElement>('#glosario-buscar')!.value,
      lista: [...document.querySelectorAll('#glosario-lista dt')].map(uno => uno.textContent!),
    }));
  const filtrado = await delGlosario();
  dice(
    filtrado.buscarCerrado &&
      filtrado.abierto &&
      filtrado.caja === palabra &&
      filtrado.lista.includes(palabra) &&
      filtrado.lista.length < terminos.length,
    `elegir una palabra abre el glosario ya filtrado (${JSON.stringify({ ...filtrado, lista: filtrado.lista.length })} de ${terminos.length})`,
  );
  await revisa('el glosario, filtrado');
  await foto('nav-glosario-buscar');

  await escribir('#glosario-buscar', NADA);
  await hasta(`document.querySelector('#glosario-sin').checkVisibility()`);
  const sin = await lee('#glosario-sin');
  dice(
    sin?.seVe &&
      sin.texto ===
        `Ninguna palabra dice “${NADA}”. Prueba con otra, o pregúntale al asistente en el chat.` &&
      (await delGlosario()).lista.length === 0,
    `sin nada, lo dice con qué hacer (${sin?.texto})`,
  );
  await revisa('el glosario, sin nada');
  await foto('nav-glosario-sin');
});
