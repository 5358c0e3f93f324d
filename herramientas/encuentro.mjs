// El primer encuentro con el Claude Code de esta compu: si hace lo que la aplicación espera de él.
//   npm run encuentro
import { en } from './comun.mjs';
import { preparar } from './preparar.mjs';

await preparar();
const { construir } = await import('./construir.mjs');
await construir();
const { elegirClaude } = await import('../suplentes/claude/elegir.mjs');
console.log(elegirClaude(process.env, en('dist', 'programas', 'claude.js')));
const { encontrarse } = await import('../dist/programas/encuentro.js');
const { version, suplente, hallado } = await encontrarse(process.env);
for (const { que, bien, dicho } of hallado)
  console.log(`${bien ? ' sí ' : ' NO '} ${que}${dicho ? `: ${dicho}` : ''}`);
const mal = hallado.filter(uno => !uno.bien).length;
const quien = suplente ? 'El suplente' : `Claude Code ${version ?? ''}`.trim();
console.log(
  mal
    ? `${quien} no hace ${mal} de las ${hallado.length} cosas que la aplicación espera.`
    : `${quien} hace lo que la aplicación espera.`,
);
if (suplente) console.log('Del Claude Code de verdad todavía no se sabe nada: aquí no está.');
process.exitCode = mal ? 1 : 0;
