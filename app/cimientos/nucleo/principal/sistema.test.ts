/*
 * Looks up the downloads folder from a temporary home, before and after a user-dirs.dirs file
 * exists there.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from './archivos.ts';
import { descargasDe } from './sistema.ts';

test('en Linux, las descargas están en la carpeta que diga su idioma', () => {
  const casa = carpetaPasajera();
  const linux = { plataforma: 'linux', entorno: {}, casa } as const;
  assert.equal(descargasDe(linux), join(casa, 'Downloads'));
  mkdirSync(join(casa, '.config'));
  writeFileSync(
    join(casa, '.config/user-dirs.dirs'),
    '# De la sesión\nXDG_DESKTOP_DIR="$HOME/Escritorio"\nXDG_DOWNLOAD_DIR="$HOME/Descargas"\n',
  );
  // The leading $HOME in the file is replaced with casa.
  assert.equal(descargasDe(linux), `${casa}/Descargas`);
  // The file is still there, but only the linux branch reads it.
  assert.equal(descargasDe({ ...linux, plataforma: 'darwin' }), join(casa, 'Downloads'));
});
