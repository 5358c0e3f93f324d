import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemplo, type Momento } from '../comun/ejemplo.ts';
import { paraVer } from '../comun/ver.ts';

let pagina: Prueba;
const pedidos: { trabajo: string; estrato: string }[] = [];
let contestar: (dicho: object) => void = () => {};
let compara: object = { error: '“1.xlsx” está dañado.' };
before(async () => {
  pagina = await abrirTodo(
    {
      ponerTamano: (pedido: (typeof pedidos)[number]) => {
        pedidos.push(pedido);
        return new Promise(listo => {
          contestar = listo;
        });
      },
      compararBorradores: () => compara,
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     Object.assign(window, { llega: pintarVisor });`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

async function llega(
  trabajo: string,
  contexto: Momento | object,
  soloVer: object | null = null,
  mas = {},
) {
  const suyo = typeof contexto === 'string' ? ejemplo(contexto) : contexto;
  const base = { trabajo, empresa: trabajo, ejercicio: '2026', sinLeer: [], soloVer, ...mas };
  const registro = { ...base, ...verFirma(null), contexto: paraVer(suyo) };
  await ver(`llega(${JSON.stringify(registro)})`);
  await pagina.asienta();
}
const picar = async (selector: string) => {
  await ver(`$(${JSON.stringify(selector)}).click()`);
  await pagina.asienta();
};
const responde = async (dicho: object) => {
  contestar(dicho);
  await pagina.asienta();
};
const opcion = (estrato: string) => `.contexto-tamano-opciones [data-valor="${estrato}"]`;
/** La primera tarjeta, con su pastilla, la opción marcada y su mensaje. */
const pregunta = () =>
  ver<string[]>(
    `['.nombre-papel', '.chip', '[aria-checked=true]', '.mensaje-campo'].map(uno => $('#contexto-sector-filas').firstChild.querySelector(uno)?.textContent ?? '')`,
  );
const cuenta = () =>
  ver<string>(`$('#cuenta-contexto').className + '|' + $('#cuenta-contexto').textContent`);
const COPIA = { empresa: 'c', compu: 'Norte', compus: [] };

test('la sección dice lo que hay, lo que falta y, en una copia, nada que picar', async () => {
  await llega('/a', { sector: { estado: 'sin_tabla' } });
  assert.equal(await ver(`$('#lista-contexto').hidden`), true);
  await llega('/a', 'listo');
  await picar('#lista-contexto .plegable-boton');
  assert.equal(await cuenta(), 'cuenta warn|2 fuera de lo típico');
  assert.equal(await ver(`$('#contexto-sector-filas').children.length`), 5);

  // Sin un rango en su giro no se sabe si está en lo típico.
  const indicadores = [{ clave: 'x', forma: 'pct', empresa: 0.3, pais: 0.2, estado: 'sin_rango' }];
  await llega('/a', { sector: { estado: 'listo', indicadores } });
  assert.equal(await cuenta(), 'cuenta|Sólo lo del país');

  await llega('/a', 'sin_giro');
  assert.equal(await cuenta(), 'cuenta warn|Sin giro');
  assert.equal(await ver(`$('#contexto-sector-nota').hidden`), true);
  assert.equal(await ver(`$('#contexto-sector').querySelectorAll('button').length`), 1);

  // Sin con qué compararla, no promete hacerlo, y se sabe de qué giro es.
  const giro = { scian: '9999', nombre: 'Rarezas' };
  await llega('/a', { ...ejemplo(), sector: { estado: 'sin_sector', giro } });
  assert.equal(await cuenta(), 'cuenta|9999');
  assert.equal(await ver(`$('#contexto-sector').hidden`), true);
  const dice = await ver<string>(`$('#lista-contexto .plegable-cuerpo').innerText`);
  assert.match(dice, /Su giro: 9999 · Rarezas\./);
  assert.doesNotMatch(dice, /su sector/);
  await llega('/c', 'sin_tamano', COPIA);
  await picar('#lista-contexto .plegable-boton');
  assert.equal(await ver(`$('#lista-contexto .plegable-cuerpo .platicar-tarjeta')`), null);
  assert.equal((await pregunta())[0], 'Margen bruto');
});

test('el tamaño que se elige queda guardado hasta que llega; si no se pudo, regresa lo marcado', async () => {
  await llega('/b', 'sin_tamano');
  await picar('#lista-contexto .plegable-boton');
  assert.deepEqual(await pregunta(), ['Su tamaño', 'Sin su tamaño', '', '']);
  // Con el teclado se llega a la que es sin guardar las de en medio.
  await ver(`$('${opcion('1')}').focus()`);
  for (const tecla of ['ArrowRight', 'ArrowRight']) await pagina.ventana.tecla(tecla);
  assert.equal(await ver(`document.activeElement === $('${opcion('3')}')`), true);
  assert.equal(pedidos.length, 0);
  await picar(opcion('2'));
  assert.equal(await ver(`$('${opcion('3')}').disabled`), true);
  await responde({ error: 'No hay lugar en el disco.' });
  assert.deepEqual((await pregunta()).slice(2), ['', 'No hay lugar en el disco.']);
  // También si mientras llegó otra cosa y su renglón se hizo otra vez.
  await picar(opcion('2'));
  const otro = JSON.stringify(ejemplo('sin_tamano')).replace('Más de 250', 'De 251 en adelante');
  await llega('/b', JSON.parse(otro));
  await responde({ error: 'El disco no contesta.' });
  assert.deepEqual((await pregunta()).slice(2), ['', 'El disco no contesta.']);
  await picar(opcion('2'));
  await responde({ ok: true });
  await llega('/b', 'sin_tamano');
  assert.deepEqual((await pregunta()).slice(0, 3), ['Su tamaño', 'Guardado', '11 a 50']);
  await llega('/b', 'tamano');
  assert.equal((await pregunta())[0], 'Margen bruto');
  assert.match(
    await ver(`$('#contexto-tamano').textContent`),
    /^Su tamaño: empresas de 11 a 50 personas \(de la nómina timbrada, 23 personas en promedio al mes\)\. Cambiar$/,
  );

  // El mismo otra vez se queda como estaba, sin guardar.
  await picar('.contexto-tamano-cambiar');
  assert.deepEqual((await pregunta()).slice(1, 3), ['Por cambiar', '11 a 50']);
  const van = pedidos.length;
  await picar(opcion('2'));
  assert.deepEqual([(await pregunta())[0], pedidos.length], ['Margen bruto', van]);

  // De un año con el legajo cerrado ya no se pregunta ni se cambia.
  const avance = { rubros: [], papeles: [], legajo: { cerrado: '2027-05-01' } };
  await llega('/b', 'sin_tamano', null, { avance });
  assert.equal((await pregunta())[0], 'Margen bruto');
  await llega('/b', 'tamano', null, { avance });
  assert.equal(await ver(`$('.contexto-tamano-cambiar')`), null);
});

test('lo que se contestó en una auditoría no se dice en otra', async () => {
  await llega('/d', 'sin_tamano');
  await picar('#lista-contexto .plegable-boton');
  await picar(opcion('3'));
  await llega('/e', 'sin_tamano');
  await picar('#lista-contexto .plegable-boton');
  await responde({ ok: true });
  assert.equal(pedidos.at(-1)!.trabajo, '/d');
  assert.deepEqual(await pregunta(), ['Su tamaño', 'Sin su tamaño', '', '']);
});

test('lo que cambió entre borradores se ve con su botón; en una copia, sin él', async () => {
  await llega('/f', 'listo');
  await picar('#lista-firmar .plegable-boton');
  const chips = await ver(
    `[...document.querySelectorAll('.borradores-comparacion')].map(una => una.dataset.tipo + una.querySelector('.chip').textContent)`,
  );
  assert.deepEqual(chips, ['cifras4 cambios', 'notas2 cambios']);
  await picar('#borradores-comparar');
  const mensaje = () => ver<string>(`$('#borradores-mensaje').textContent`);
  assert.equal(await mensaje(), '“1.xlsx” está dañado.');

  // El panel cambia por otra cosa: arriba todavía está la comparación de antes.
  compara = { ok: true, texto: '' };
  await picar('#borradores-comparar');
  await llega('/f', 'listo', null, { correcciones: null });
  assert.doesNotMatch(await mensaje(), /Listo/);
  const comparaciones = [{ tipo: 'cifras', antes: 'a', ahora: 'b', fecha: '2026-11-09' }];
  await llega('/f', { ...ejemplo(), borradores: { comparaciones } });
  assert.equal(await mensaje(), 'Listo: arriba, lo que cambió.');

  await llega('/g', 'listo', COPIA);
  await picar('#lista-firmar .plegable-boton');
  assert.equal(await ver(`seVe('#borradores-comparar')`), false);
  assert.equal(await ver(`document.querySelectorAll('.borradores-comparacion').length`), 2);
});
