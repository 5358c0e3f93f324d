// Clics, teclas y Escape al azar mientras el plugin no contesta, yendo y viniendo entre dos años de una auditoría y la de
// otro cliente. Cada semilla escoge siempre lo mismo entre lo que se ve:
//   SEMILLA=7 npm run prueba -- app/al_azar        sólo ésa; con PASOS=200, más larga
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { build } from 'esbuild';
import type { ComoEsta, Elegida } from '../photo/apretar/tipos.ts';
import { PYTHON } from '../plugin/de-prueba.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from './cimientos/nucleo/principal/lugares.ts';
import { comoTrabajo, partesDe, type Trabajo } from './cimientos/puente/comun/trabajo.ts';
import { type Aplicacion, abrirAplicacion, auditoriaEnMarcha } from './de-prueba.ts';

const SEMILLAS = process.env.SEMILLA ? [process.env.SEMILLA] : ['1', '2'];
const PASOS = Number(process.env.PASOS || 6);
const ANOS = ['2026', '2025'];

const casa = carpetaPasajera();
/** Mientras esté, el plugin no contesta. */
const callado = join(casa, 'callado');
let app: Aplicacion;
let senas: Trabajo[];

before(async () => {
  const norte = auditoriaEnMarcha(casa, 'Norte', ANOS);
  const sur = auditoriaEnMarcha(casa, 'Sur');
  senas = [...ANOS.map(ano => comoTrabajo(norte, ano)), comoTrabajo(sur, '2026')];
  const [python, datos] = [join(casa, 'python3'), join(casa, 'datos')];
  const guion = `#!/bin/sh\nwhile [ -e "${callado}" ]; do sleep 0.1; done\nexec "${PYTHON}" "$@"\n`;
  writeFileSync(python, guion, { mode: 0o755 });
  mkdirSync(datos);
  const registro = { actual: norte, recientes: [norte, sur] };
  writeFileSync(join(datos, 'auditorias.json'), JSON.stringify(registro));
  app = await abrirAplicacion(casa, { VAREMO_PYTHON: python, VAREMO_SUPLENTE_RITMO: '0' });
  app.escogera(join(casa, 'carpetas'));
  const { outputFiles } = await build({
    entryPoints: [join(RAIZ, 'photo/apretar/azar.ts')],
    bundle: true,
    write: false,
    format: 'iife',
    target: 'chrome120',
  });
  await app.hasta(`document.querySelector('#entrada-chat')?.disabled === false`);
  await app.ver(`localStorage.setItem('varemo-quien', 'Ana'); ${outputFiles[0]!.text};null`);
  await app.pica('#selector-anio button', 'Todos');
});
after(() => app?.cerrar());

const renglon = (trabajo: string) =>
  `[...document.querySelectorAll('.auditoria')].find(una => una.dataset.trabajo === ${JSON.stringify(trabajo)})`;
const pedir = (que: string, ...con: string[]) =>
  app.ver<Elegida | null>(`azar.${que}(${con.map(uno => JSON.stringify(uno)).join()})`);
/** Con dos cuadros, la página ya hizo lo que la tecla o el clic le pidió. */
const unMomento = () =>
  app.ver(
    'new Promise(listo => requestAnimationFrame(() => requestAnimationFrame(() => listo(0))))',
  );
const comoEsta = () => app.ver<ComoEsta>('azar.comoEsta()');

/** Todo se cierra con Escape, y el foco queda en algo. */
async function cerrarTodo(): Promise<void> {
  let antes = await comoEsta();
  for (let van = 0; antes.capas.length > 0; van++) {
    assert.ok(van < 8, `Escape no cierra ${antes.capas}`);
    await app.tecla('Escape');
    await unMomento();
    const hoy = await comoEsta();
    if (hoy.capas.length === 0)
      assert.ok(!hoy.sinFoco, `al cerrar ${antes.capas} se pierde el foco`);
    antes = hoy;
  }
}

async function irA(trabajo: Trabajo): Promise<void> {
  await app.ver(`${renglon(trabajo)}.click()`);
  // Si su asistente trabaja pregunta antes, y puede acabar mientras.
  await app.hasta(`(() => {
    const si = document.querySelector('#cambiar-si');
    if (si.checkVisibility()) si.click();
    return ${renglon(trabajo)}.matches('.actual');
  })()`);
}

/** En qué auditoría y de qué año está guardado ese texto. */
function* lugaresDe(texto: string): Generator<[carpeta: string, ano: string | null]> {
  function* buscar(valor: unknown, ano: string | null): Generator<string | null> {
    if (typeof valor === 'string' && valor.includes(texto)) yield ano;
    if (!valor || typeof valor !== 'object') return;
    const suyo = String((valor as { ejercicio?: unknown }).ejercicio ?? ano ?? '') || null;
    for (const [clave, uno] of Object.entries(valor))
      yield* buscar(uno, ANOS.includes(clave) ? clave : suyo);
  }
  for (const carpeta of new Set(senas.map(una => partesDe(una).carpeta)))
    for (const nombre of readdirSync(join(carpeta, '_control'))) {
      if (!nombre.endsWith('.json')) continue;
      const dicho = JSON.parse(readFileSync(join(carpeta, '_control', nombre), 'utf8'));
      for (const ano of buscar(dicho, null)) yield [carpeta, ano];
    }
}

for (const semilla of SEMILLAS)
  test(`con la semilla ${semilla}, lo que se pica y se escribe queda en su auditoría y su año`, async () => {
    const hizo: string[] = [];
    const escrito = new Map<string, Trabajo>();
    try {
      for (let paso = 0; paso < PASOS; paso++) {
        const vez = `${semilla}.${paso}`;
        const suya = senas[(paso + Number(semilla)) % senas.length]!;
        await irA(suya);
        await app.hasta('azar.quieta()');
        await app.ver(
          `for (const uno of document.querySelectorAll('#visor .plegable-boton[aria-expanded=false]')) if (uno.checkVisibility()) uno.click()`,
        );
        let campo: Elegida | null = null;
        for (const clic of 'abcd') {
          const toca = await pedir('elegir', vez + clic, '#visor');
          if (!toca) break;
          hizo.push(toca.clave);
          await app.picaEn(...toca.en);
          await app.hasta('azar.quieta()');
          await unMomento();
          campo = await pedir('campo');
          if (campo) break;
        }
        for (let n = 0; campo && n < 4; n++) {
          const texto = `Dicho al azar, con la ${vez}.${n}.`;
          hizo.push(`escribir en ${campo.clave}`);
          escrito.set(texto, suya);
          await app.picaEn(...campo.en);
          await app.escribe(texto);
          campo = await pedir('campo');
        }
        writeFileSync(callado, '');
        const acepta = await pedir('aceptar');
        if (acepta) {
          hizo.push(acepta.clave);
          await app.picaEn(...acepta.en);
        }
        await cerrarTodo();
        // A otra parte, antes de que nada conteste.
        const otra = senas[(paso + Number(semilla) + 1) % senas.length]!;
        hizo.push(`ir a ${otra.split('/').slice(-3).join('/')}`);
        await irA(otra);
        rmSync(callado);
        await app.hasta('azar.quieta()');
        await cerrarTodo();
        assert.deepEqual((await comoEsta()).faltas, []);
      }
      for (const [texto, suya] of escrito)
        for (const [carpeta, ano] of lugaresDe(texto)) {
          const { carpeta: deQuien, ejercicio } = partesDe(suya);
          assert.deepEqual([carpeta, ano ?? ejercicio], [deQuien, ejercicio], texto);
        }
    } catch (error) {
      rmSync(callado, { force: true });
      const solo = `SEMILLA=${semilla} npm run prueba -- app/al_azar`;
      throw new Error(`${(error as Error).message}\nTras: ${hizo.slice(-8).join(' → ')}\n${solo}`, {
        cause: error,
      });
    }
  });
