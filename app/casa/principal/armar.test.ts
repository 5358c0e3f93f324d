import assert from 'node:assert/strict';
import test from 'node:test';
import { armar, junto } from './armar.ts';

const da = {};

test('cada tema se arma cuando otro lo usa; los que se esperan uno al otro se nombran', () => {
  const armados: string[] = [];
  const reloj = () => {
    armados.push('reloj');
    return { hora: () => 8, da };
  };
  const aviso = (casa: { reloj: { hora(): number }; saludo: string }) => {
    armados.push('aviso');
    return { decir: () => `${casa.saludo}, son las ${casa.reloj.hora()}`, da };
  };
  const casa = armar({ aviso, reloj }, { saludo: 'Hola' });
  assert.deepEqual(armados, []);
  assert.equal(casa.aviso.decir() + casa.aviso.decir(), 'Hola, son las 8'.repeat(2));
  assert.deepEqual(armados, ['aviso', 'reloj']);

  const huevo = ({ gallina }: { gallina: object }) => ({ gallina, da });
  const gallina = ({ huevo }: { huevo: object }) => ({ huevo, da });
  assert.throws(() => armar({ huevo, gallina }, {}).huevo, /huevo → gallina → huevo/);
});

test('un vecino que falta, o algo que la casa no conoce, no compila', () => {
  const sola = ({ reloj }: { reloj: { hora(): number } }) => ({ reloj, da });
  const otroReloj = () => ({ hora: () => 'las ocho', da });
  const malEscrito = () => ({ da: { respuetas: {} } });
  // @ts-expect-error: no hay reloj
  armar({ sola }, {});
  // @ts-expect-error: el que hay contesta otra cosa
  armar({ sola, reloj: otroReloj }, {});
  // @ts-expect-error: «respuetas»
  armar({ malEscrito }, {});
});

test('dos temas no contestan lo mismo', () => {
  const temas = {
    uno: () => ({ da: { respuestas: { hora: () => 1 } } }),
    dos: () => ({ da: { respuestas: { hora: () => 2 } } }),
  };
  assert.throws(() => junto(armar(temas, {}), temas, 'respuestas'), /«hora»/);
});
