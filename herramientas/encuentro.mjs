// El primer encuentro con el Claude Code de esta compu: si hace lo que la aplicación espera de él.
//   npm run encuentro
import { writeFileSync } from 'node:fs';
import { en } from './comun.mjs';
import { preparar } from './preparar.mjs';

await preparar();
const { construir } = await import('./construir.mjs');
await construir();
const { elegirClaude } = await import('../suplentes/claude/elegir.mjs');
console.log(elegirClaude(process.env, en('dist', 'programas', 'claude.js')));
console.log('Tarda unos minutos.');
const { encontrarse } = await import('../dist/programas/encuentro.js');
const { enPagina } = await import('../dist/programas/pagina_del_encuentro.js');
const encuentro = await encontrarse(process.env);
const archivo = en('dist', 'encuentro.jsonl');
writeFileSync(archivo, encuentro.contado);
console.log(`\n${enPagina(encuentro, archivo)}`);
process.exitCode = encuentro.hallado.some(uno => uno.bien === false) ? 1 : 0;
