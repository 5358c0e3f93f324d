import assert from 'node:assert/strict';
import { test } from 'node:test';
import { copiaCon } from '../../../../photo/ejemplo_copia.ts';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { ejemploDelEquipo } from '../comun/ejemplo_equipo.ts';
import { paraVer } from '../comun/ver.ts';

test('cada quien confirma su independencia desde el calendario, y ya no espera de ella', async t => {
  let confirmada = false;
  let falla = true;
  const mandados: unknown[] = [];
  const pagina = await abrirTodo(
    {
      // Después, la nube tarda.
      cuenta: () =>
        confirmada
          ? new Promise(() => {})
          : { resumen: 'Norte', calidadEspera: { anio: '2026', independencia: true } },
      lecciones: () => null,
      pedidosVista: () => [],
      calidadMandar(pedido: object) {
        if (falla) return { error: 'No hay conexión con la nube.' };
        mandados.push(pedido);
        confirmada = true;
        return { ok: true };
      },
    },
    `import { pintarVisor, recibirCambios, verDespacho } from './cimientos/panel/renderer/visor.ts';
     import { revisarEsperaCuenta } from './despacho/cuenta/renderer/espera.ts';
     import { pintarSinAcceso } from './despacho/cuenta/renderer/acceso.ts';
     Object.assign(window, { llega: recibirCambios, pintarSinAcceso });
     window.enUnaCopia = copia => { verDespacho(); pintarVisor(copia); };
     window.revisar = revisarEsperaCuenta;
     window.picar = (donde, texto) =>
       [...document.querySelectorAll(donde + ' button')].find(b => b.textContent === texto).click();`,
  );
  t.after(pagina.cerrar);
  const fechasCon = (caso: 'falta' | 'amenaza', decide = false, antes: object[] = []) => {
    const equipo = { ...ejemploDelEquipo(caso), puede_decidir: decide };
    const fila = { clave: 'independencia', titulo: 'La independencia del equipo', estado: 'falta' };
    const texto = 'Falta 1 de 4: Ana. Y cuenta en todas sus auditorías. Hay una amenaza.';
    const confirmada = { texto: 'Hay una amenaza.', equipo: ejemploDelEquipo('amenaza') };
    const conLaMia = caso === 'falta' && { con_la_mia: { ...fila, ...confirmada } };
    return paraVer({ calendario: [...antes, { ...fila, texto, equipo, ...conLaMia }] });
  };
  const llega = (...con: Parameters<typeof fechasCon>) => {
    const fechas = fechasCon(...con);
    const avance = { rubros: [], papeles: [] };
    const panel = { trabajo: '/a', ejercicio: '2026', sinLeer: [], corridas: [], avance, fechas };
    return pagina.ver(`llega(${JSON.stringify(panel)})`);
  };
  const fila = '#calendario-filas .fila-lista:has(.independencia-aviso)';
  const dice = (frase: string) =>
    pagina.hasta(`$('${fila}').textContent.includes(${JSON.stringify(frase)})`);

  await llega('falta');
  await pagina.ver(`revisar()`);
  await pagina.hasta(`$('[data-clave="independencia"].te-espera-fila')`);
  await pagina.ver(`$('#lista-calendario .plegable-boton').click()`);
  // Sin acceso a su despacho se le negaría.
  const ofrece = `$('${fila}').textContent.includes('Confirmar mi')`;
  await pagina.ver(`pintarSinAcceso({ sinAcceso: true, resumen: '', error: 'Se quitó.' })`);
  await pagina.hasta(`!${ofrece}`);
  await pagina.ver(`pintarSinAcceso({ resumen: 'Norte' })`);
  await pagina.hasta(ofrece);
  await pagina.ver(`picar('${fila}', 'Confirmar mi independencia')`);
  await pagina.ver(`picar('${fila}', 'Confirmarla')`);
  await dice('No hay conexión con la nube.');
  falla = false;
  await pagina.ver(`picar('${fila}', 'Confirmarla')`);
  await dice('Confirmada: tu parte queda cubierta');
  await pagina.hasta(`!$('[data-clave="independencia"].te-espera-fila')`);
  assert.deepEqual(mandados, [{ tipo: 'independencia', anio: '2026' }]);
  // Sin esperar a que el panel lo vuelva a leer, tampoco en la cuenta.
  assert.equal(await pagina.ver(`$('${fila}').textContent.includes('Falta 1 de 4')`), false);
  assert.equal(await pagina.ver(`$('${fila}').textContent.includes('Confirmar mi')`), false);

  // El renglón se pinta otra vez con lo que trajo la nube, y lo dicho se sigue leyendo aunque ya le toque al final.
  const faltan = [...'abcde'].map(clave => ({ clave, titulo: clave, estado: 'falta' }));
  await llega('amenaza', false, faltan);
  await dice('Confirmada: tu parte queda cubierta');
  assert.equal(await pagina.ver(`$('${fila}').textContent.includes('Confirmar mi')`), false);

  // Las amenazas las decide quien responde por la independencia, en el registro del despacho.
  const decidir = `[...$('${fila}').querySelectorAll('.boton-acento')].map(b => b.textContent)`;
  assert.deepEqual(await pagina.ver(decidir), []);
  await llega('amenaza', true);
  assert.deepEqual(await pagina.ver(decidir), ['Decidir la amenaza']);

  // Quien sólo mira la copia no es quien usa la compu que la mandó.
  const fechas = fechasCon('falta');
  const copia = { ...copiaCon({ papel: null }), correcciones: null, fechas };
  await pagina.ver(`enUnaCopia(${JSON.stringify(copia)})`);
  await pagina.ver(`$('#lista-calendario .plegable-boton').click()`);
  await dice('todavía no confirma');
  assert.equal(await pagina.ver(`$('${fila}').textContent.includes('(tú)')`), false);

  // De quien entró con el informe ya fechado no se dice que la confirmó.
  const personas = fechas!.filas[0]!.equipo!.personas;
  for (const una of personas) Object.assign(una, { estado: 'cubierta', confirmo: null });
  await pagina.ver(`enUnaCopia(${JSON.stringify(copia)})`);
  await dice('la suya aquí no consta');
  assert.equal(await pagina.ver(`/Confirmó|Cubierta/.test($('${fila}').textContent)`), false);
  // La de la última noche del año, vista donde ya es el que sigue.
  for (const una of personas) Object.assign(una, { confirmo: '1 de enero de 2027' });
  await pagina.ver(`enUnaCopia(${JSON.stringify(copia)})`);
  await dice('Confirmó la de 2026 el 1 de enero de 2027.');
  assert.deepEqual(pagina.errores, []);
});
