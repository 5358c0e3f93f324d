import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemploCierre } from '../comun/ejemplo.ts';

let pagina: Prueba;
const pedidos: object[] = [];
const anotar = (pedido: object) => {
  pedidos.push(pedido);
  return { ok: true, ruta: '/a.docx' };
};
before(async () => {
  pagina = await abrirTodo(
    {
      cierreEnWord: anotar,
      copiaEnWord: anotar,
      abrirDelCierre: (titulo: string) => anotar({ titulo }),
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     window.llega = pintarVisor;`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

async function llega(cierre: object, soloVer?: object) {
  const base = {
    trabajo: soloVer ? '/copia' : '/a',
    empresa: 'A',
    ejercicio: '2026',
    sinLeer: [],
    soloVer,
  };
  await ver(`llega(${JSON.stringify({ ...base, ...verFirma({ cierre }) })})`);
  await ver(`{ const b = $('#lista-firmar .plegable-boton');
    if (b.ariaExpanded !== 'true') b.click(); } null`);
  await pagina.asienta();
}
const enWord = async (clave: string) => {
  await ver(`$('[data-doc=${clave}] .boton-vidrio:not(.platicar-tarjeta)').click()`);
  await pagina.asienta();
};
const botones = (clave: string) =>
  ver<string[]>(
    `[...document.querySelectorAll('[data-doc=${clave}] button')].map(b => b.textContent)`,
  );
const chip = (clave: string) => ver<string>(`$('[data-doc=${clave}] .chip').textContent`);
const mensaje = () => ver<string>(`$('[data-doc=gobierno] .cierre-mensaje').textContent`);

test('cada documento dice lo que le falta, y se guarda como está hoy', async () => {
  const suyo = ejemploCierre();
  await llega(suyo);
  assert.deepEqual(await Promise.all(['socio', 'junta', 'gobierno'].map(chip)), [
    'Listo para revisar',
    'Le falta 1 dato',
    'Le faltan 3 datos',
  ]);
  assert.deepEqual(await botones('socio'), ['Escucharlo', 'En Word', 'Platicarlo']);
  assert.deepEqual(await botones('gobierno'), ['En Word', 'Platicarlo']);

  await enWord('gobierno');
  assert.deepEqual(pedidos.splice(0), [
    { trabajo: '/a', quien: '', ejercicio: '2026', clave: 'gobierno' },
  ]);
  // Lo que contestó sigue ahí aunque cambie su texto.
  suyo.documentos[1]!.markdown = '# Otro';
  await llega(suyo);
  assert.equal(await mensaje(), 'Guardado en Word.');
  suyo.documentos[1]!.falta.pop();
  await llega(suyo);
  assert.equal(await mensaje(), '');
  // «En Word» es una copia aparte: el que se sella se completa en el legajo, y entonces lo dice.
  const enElLegajo = ejemploCierre(true);
  const documentos = enElLegajo.documentos.map(uno => ({
    ...uno,
    completado: uno.clave !== 'gobierno',
  }));
  await llega({ ...enElLegajo, documentos });
  assert.deepEqual(await Promise.all(['socio', 'junta', 'gobierno'].map(chip)), [
    'Listo para revisar',
    'Completado en su Word',
    'Le faltan 3 datos',
  ]);
  const dice = await ver<string>(`$('[data-doc=junta] .textos').textContent`);
  assert.match(dice, /Se completó en su Word/);
  assert.doesNotMatch(dice, /Le falta/);
  await ver(`[...document.querySelectorAll('[data-doc=junta] button')]
    .find(b => b.textContent === 'Abrir el del legajo').click()`);
  await pagina.asienta();
  assert.deepEqual(pedidos.splice(0), [{ titulo: suyo.documentos.at(-1)!.titulo }]);
});

test('lo que se escucha de una auditoría se calla al ver otra', async () => {
  await ver(`{
    window.SpeechSynthesisUtterance = class {};
    const voz = { name: 'Paulina', lang: 'es-MX', localService: true, default: true };
    const sintesis = { getVoices: () => [voz], speak() {}, cancel: () => (window.callo = true) };
    Object.defineProperty(window, 'speechSynthesis', { value: sintesis, configurable: true });
    $('[data-doc=socio] [data-escucha]').click();
  } null`);
  await pagina.asienta();
  assert.equal((await botones('socio'))[0], 'Detener');
  await ver('window.callo = false');
  await ver(`llega({ trabajo: '/b', empresa: 'B', ejercicio: '2026', sinLeer: [] })`);
  assert.equal(await ver('window.callo'), true);
  await llega(ejemploCierre());
  assert.equal((await botones('socio'))[0], 'Escucharlo');
});

test('en una copia se guarda el texto que trae hoy', async () => {
  const suyo = ejemploCierre(true);
  const soloVer = { empresa: 'A', compu: 'c1', quien: 'Ana', enLinea: true, socio: false };
  await llega(suyo, soloVer);
  assert.deepEqual(await botones('gobierno'), ['En Word']);
  suyo.documentos[1]!.markdown = '# El de hoy';
  await llega(suyo, soloVer);
  await enWord('gobierno');
  assert.deepEqual(
    pedidos.map(pedido => 'nombre' in pedido && 'texto' in pedido && [pedido.nombre, pedido.texto]),
    [[`${suyo.documentos[1]!.titulo} (borrador)`, '# El de hoy']],
  );
});
