import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa, python } from '../../../../plugin/de-prueba.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearGuardarAparte } from '../../../cimientos/panel/principal/guardar.ts';
import type { CopyEntry } from '../../copias/comun/registros.ts';
import { crearEnWord } from './en_word.ts';

const ARRIBA = `import docx, sys
suyo = docx.Document(sys.argv[1])
print(suyo.sections[0].header.paragraphs[0].text, suyo.paragraphs[-1].text, sep="|")`;

test('una lista de la copia queda en Word con su nombre; vacía o sin copia, no pregunta dónde', async () => {
  const casa = carpetaPasajera();
  let [elegidas, falla] = [0, ''];
  /** Cómo lo guarda la persona, con el nombre que se le propone. */
  let escoge = async (nombre: string): Promise<string> => join(casa, nombre);
  const guardar = crearGuardarAparte({
    sistema: { casa },
    escritorio: {
      elegirDondeGuardar: ({ nombre }: { nombre: string }) => {
        elegidas += 1;
        return escoge(nombre);
      },
      mostrarEnSuCarpeta: async () => true,
    },
    async programa(nombre: string, args: string[], { entrada }: { entrada: string }) {
      if (!falla) assert.equal(programa(nombre, args, { cwd: casa, entrada }).falla, null);
      return { codigo: falla ? 1 : 0, salida: falla };
    },
  } as unknown as Parameters<typeof crearGuardarAparte>[0]);
  mkdirSync(join(casa, '_control'));
  const alta = { empresa: 'Añil/Sur', razon_social: 'Añil/Sur, S.A. de C.V.' };
  writeFileSync(join(casa, '_control', 'alta.json'), JSON.stringify(alta));
  const suya = { compu: 'c', carpeta: casa } as CopyEntry;
  const copias = {
    copiasDe: ({ empresa }: { empresa: string }) => (empresa === 'e' ? [suya] : []),
  };
  const enWord = crearEnWord({ copias, guardar });
  const copia = { empresa: 'e', ejercicio: '2026', compu: 'c' };
  const d = {
    copia,
    texto: '# Lista\n\nNIA 220 (Revisada)',
    nombre: 'Lo que "falta"',
    empresa: 'Añil/Sur',
  };
  const hoy = new Date();
  const dia = [hoy.getDate(), hoy.getMonth() + 1, hoy.getFullYear()].join('-');
  const ruta = join(casa, `Lo que falta - Añil Sur, 2026 (${dia}).docx`);
  assert.deepEqual(await enWord(d), { ok: true, ruta });
  // Impresa, sólo ahí dice de qué cliente es; igual que la que saca la compu que la lleva.
  assert.match(
    python(['-c', ARRIBA, ruta]).salida,
    /^Añil\/Sur, S\.A\. de C\.V\. · Ejercicio 2026\|.*NIA 220 \(Revisada\)/,
  );
  // Le cambia el nombre y le quita la extensión: nada se escribe encima de otro que ya la tenga.
  writeFileSync(join(casa, 'Lo mío.docx'), 'otro');
  escoge = async () => join(casa, 'Lo mío');
  assert.deepEqual(await enWord(d), { ok: true, ruta: join(casa, 'Lo mío (2).docx') });
  escoge = async () => Promise.reject(new Error('Instala zenity.'));
  assert.deepEqual(await enWord(d), { error: 'Instala zenity.' });
  escoge = async nombre => join(casa, nombre);
  falla = 'Traceback\nKeyError: x';
  assert.deepEqual(await enWord(d), { error: 'No se pudo armar el Word.' });
  elegidas = 0;
  for (const mas of [{ texto: '  ' }, { copia: { ...copia, empresa: 'otra' } }])
    assert.deepEqual(await enWord({ ...d, ...mas }), { error: 'No encontré qué guardar.' });
  assert.equal(elegidas, 0);
});
