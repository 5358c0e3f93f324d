import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import { verGrupo } from '../comun/ver.ts';

test('los pasos de un componente se dicen según cuántos van, cuándo y cómo está', () => {
  const paso = (titulo: string, fecha = '', hecho = fecha !== '') => ({
    titulo,
    hecho,
    fecha,
    fecha_texto: fecha && `el ${fecha.slice(8)}`,
  });
  const renglones = (pasos: object[], mas: object = {}) => {
    const uno = { id: 'G1', quien_texto: 'Otro', estado: 'por_hacer', pasos, ...mas };
    const suyo = verGrupo({ grupo: { es_grupo: true, componentes: [uno, { nombre: 'Sin id' }] } })!;
    assert.equal(suyo.cuantos, 1);
    return {
      ...Object.fromEntries(suyo.componentes[0]!.renglones),
      porQue: suyo.componentes[0]!.porQue,
    };
  };
  const [uno, dos, tres] = ['2026-11-03', '2026-11-02', '2026-11-04'].map(f => paso('Una COSA', f));
  const falta = paso('Otra');
  const casos: [object, object][] = [
    [
      renglones([uno!, dos!, tres!, falta]),
      { Hecho: 'tres de sus cuatro pasos, del el 02 al el 04.' },
    ],
    [renglones([uno!, uno!]), { Hecho: 'sus dos pasos, el el 03.' }],
    [renglones([uno!, falta]), { Hecho: 'una COSA (el 03).', Falta: 'otra.' }],
    [renglones([falta], { por_que: 'Pesa' }), { porQue: 'Pesa.', 'Por qué': undefined }],
    [renglones([uno!], { por_que: 'Pesa' }), { porQue: null, 'Por qué': 'Pesa.' }],
    [
      renglones([falta], { estado: 'vencido', texto: 'Falta: a; b. Ya pasó.' }),
      { 'Cómo va': 'Ya pasó.' },
    ],
    [renglones([uno!], { estado: 'vencido', texto: 'Ya pasó' }), { 'Cómo va': 'Ya pasó.' }],
  ];
  for (const [dicho, espera] of casos)
    for (const [cual, texto] of Object.entries(espera))
      assert.equal((dicho as Record<string, unknown>)[cual], texto);
  assert.equal(verGrupo({ grupo: { componentes: [] } }), null);
});

let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    {},
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     window.llega = pintarVisor;`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

async function llega(grupo: object | null, mas = {}) {
  const base = { trabajo: '/a', empresa: 'A', ejercicio: '2026', sinLeer: [], soloVer: null };
  await ver(`llega(${JSON.stringify({ ...base, ...mas, grupo: verGrupo({ grupo }) })})`);
  await pagina.asienta();
}
const tarjetas = () =>
  ver<string[]>(
    `[...$('#grupo-filas').children].map(f => [f.querySelector('.nombre-papel').textContent, f.querySelector('.chip').className, ...[...f.querySelectorAll('button')].map(b => b.textContent)].join('|'))`,
  );

test('la sección sólo sale en un grupo; en una copia se mira, con su papel', async () => {
  await llega(null);
  assert.equal(await ver(`$('#lista-grupo').hidden`), true);
  await llega(ejemplo());
  await ver(`$('#lista-grupo .plegable-boton').click()`);
  await pagina.asienta();
  assert.deepEqual(await ver(`[$('#cuenta-grupo').textContent, $('#cuenta-grupo').className]`), [
    '2 por hacer',
    'cuenta',
  ]);
  const suyas = await tarjetas();
  assert.equal(suyas.length, 4);
  assert.ok(suyas.every(una => una.endsWith('|Platicarlo')));

  await llega({ ...ejemplo(), papel: null });
  assert.match(
    (await tarjetas()).at(-1)!,
    /^El papel “Auditoría de grupo”\|chip espera\|Platicarlo$/,
  );
  // Aunque los componentes no quepan.
  const muchos = [1, 2].flatMap(n =>
    ejemplo().componentes.map(uno => ({ ...uno, id: `${uno.id}-${n}` })),
  );
  await llega({ ...ejemplo(), componentes: muchos, papel: null });
  assert.match((await tarjetas())[6]!, /^El papel “Auditoría de grupo”/);
  await llega(ejemplo('sin_componentes'));
  assert.deepEqual(await tarjetas(), ['Sus componentes|chip espera|Platicarlo']);

  const soloVer = { quien: 'la compu de Ana', compus: [], notas: [], indice: [], texto: '' };
  await llega(ejemplo(), { soloVer });
  assert.deepEqual((await tarjetas()).slice(3), [
    'Inmobiliaria Muestra, S.A. de C.V.|chip',
    'El papel “Auditoría de grupo”|chip',
  ]);
  await llega({ ...ejemplo(), papel: null }, { soloVer });
  assert.match(await ver(`$('#grupo-filas').lastChild.textContent`), /lo pone la compu de Ana\)/);
});
