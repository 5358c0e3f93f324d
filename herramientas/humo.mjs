// La prueba de humo de esta copia: si sus piezas están y funcionan.
//   npm run humo
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { correr, en, seCorrio } from './comun.mjs';
import { preparar } from './preparar.mjs';

export async function humo() {
  const { construir } = await import('./construir.mjs');
  await construir();
  const { elegirClaude } = await import('../suplentes/claude/elegir.mjs');
  const { loQueFalla } = await import('../dist/programas/humo.js');
  const carpeta = mkdtempSync(join(tmpdir(), 'varemo-humo-'));
  const archivo = join(carpeta, 'humo.json');
  const env = { ...process.env, VAREMO_HUMO: archivo };
  elegirClaude(env, en('dist', 'programas', 'claude.js'));
  try {
    await correr(process.execPath, [en('dist', 'programas', 'main.js')], { env });
    const hallado = JSON.parse(readFileSync(archivo, 'utf8'));
    // Una copia de desarrollo no se actualiza sola.
    const mal = loQueFalla(hallado).filter(que => hallado.empaquetada || que !== 'actualizador');
    const ok = !hallado.error && mal.length === 0;
    console.log(JSON.stringify({ ...hallado, ok }, null, 1));
    if (hallado.error) return 1;
    console.log(mal.length ? `[humo] FALLA ${mal.join(', ')}` : '[humo] OK    todo en su lugar');
    return mal.length ? 1 : 0;
  } finally {
    rmSync(carpeta, { recursive: true, force: true });
  }
}

if (seCorrio(import.meta.url)) {
  await preparar();
  process.exitCode = await humo();
}
