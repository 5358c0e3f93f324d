// Una tarde de tres compus con la misma auditoría y un sincronizador que se porta mal, en un minuto. Con
// `SEMILLA=7` se repite una.
import assert from 'node:assert/strict';
import { appendFileSync, existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../suplentes/nube/servidor.ts';
import { azarDe, crearSincronizador } from '../../suplentes/sincronizador/sincronizador.ts';
import { programaAparte, python } from '../de-prueba.ts';
import { type Compu, compusDe, type Dicho, ENTREGAR, visto } from './de-prueba.ts';

const casa = carpetaPasajera();
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(join(casa, 'nube'));
});
after(() => nube.cerrar());

const RATOS = 14;
const QUIENES = ['Ana', 'Luis', 'Julián'] as const;
const FICHA = 'EMPRESA_Añil, S.A.md';

interface Mandada {
  rid: string;
  para: number;
  clase: string;
  id: string;
  eleccion: string;
}

/** Cada compu tiene pendientes y preguntas con los mismos números: lo de una nunca es de otra. */
function conLoSuyo(compu: Compu, quien: string): void {
  const suyo = { ejercicio: '2026', estado: 'abierta', titulo: `De ${quien}`, pregunta: '¿Va?' };
  const ids = Array.from({ length: 6 }, (_, n) => n + 1);
  compu.escribir('pendientes.json', {
    version: 1,
    materialidades: {},
    pendientes: ids.map(n => ({ id: `P${n}`, ...suyo, recomendacion: `P${n} de ${quien}` })),
  });
  compu.escribir('preguntas.json', {
    preguntas: ids.map(n => ({ id: `Q${n}`, tipo: 'si_no', ...suyo, titulo: `Q${n} de ${quien}` })),
  });
}

function renglones(compu: Compu, nombre: string): Dicho[] {
  const ruta = join(compu.trabajo, '_control', nombre);
  const dichos = existsSync(ruta) ? readFileSync(ruta, 'utf8').split('\n') : [];
  return dichos.filter(Boolean).map(uno => JSON.parse(uno));
}

test('tres compus acaban con la misma cuenta de la auditoría, y ninguna respuesta se pierde ni se repite', async () => {
  const semilla = Number(process.env.SEMILLA) || 7;
  const azar = azarDe(semilla);
  const entre = (n: number) => Math.floor(azar() * n);
  const compu = compusDe(casa);
  const compus = [
    compu('tarde', 'nube-encargada.json'),
    compu('tarde', 'nube-auxiliar.json'),
    compu('tarde', 'nube-socio.json'),
  ];
  const carpetas = compus.map(({ equipo }) => equipo);
  const sincronizador = crearSincronizador(carpetas, semilla);
  assert.equal(python(['-c', ENTREGAR, compus[0]!.trabajo]).salida, '');
  for (const [n, una] of compus.entries()) conLoSuyo(una, QUIENES[n]!);

  const mandadas: Mandada[] = [];
  const escritos: string[] = [];
  const correr = (una: Compu, programa: string, args: string[], mas: object = {}) =>
    programaAparte(programa, args, { ...una.opciones, ...mas });
  const traer = (una: Compu, mas?: object) =>
    correr(una, 'en_equipo.py', ['traer', '--json', '--espera', '20'], mas);
  const vuelta = (una: Compu, mas?: object) =>
    correr(una, 'del_equipo.py', ['vuelta', '--con-espera', '--trabajo', una.trabajo], mas);
  const dar = async (una: Compu): Promise<Dicho> => (await vuelta(una)).dicho?.auditorias[0];

  async function contestar(una: Compu): Promise<void> {
    const deOtras = (await dar(una))?.espera?.compus ?? [];
    const cosas = deOtras.flatMap((otra: Dicho) =>
      [...otra.pendientes, ...otra.preguntas, ...otra.papeles].map(cosa => ({ otra, cosa })),
    );
    if (cosas.length === 0) return;
    const { otra, cosa } = cosas[entre(cosas.length)];
    const elecciones = {
      pendiente: ['asi', 'platica'],
      pregunta: ['si', 'no'],
      papel: ['aprobar'],
    };
    const cuales = elecciones[cosa.clase as keyof typeof elecciones];
    const dicha = {
      compu: otra.compu,
      ...visto(cosa),
      eleccion: cuales[entre(cuales.length)],
      texto: 'Lo vi.',
      confirmado: true,
    };
    const args = ['responder', '--desde', '-', '--json'];
    const { dicho } = await correr(una, 'del_equipo.py', args, { entrada: dicha });
    if (!dicho?.ok) return;
    const para = QUIENES.findIndex(quien => otra.persona.startsWith(quien));
    mandadas.push({ ...dicho.respuesta, para });
  }
  async function decidir(una: Compu, rato: number): Promise<void> {
    const quien = QUIENES[compus.indexOf(una)]!;
    if (azar() < 0.4) {
      const renglon = `- Lo anotó ${quien} en el rato ${rato}.`;
      appendFileSync(join(una.trabajo, FICHA), `${renglon}\n`);
      escritos.push(renglon);
    } else if (azar() < 0.6) {
      const papel = { rubro: '600', nombre: `Papel ${rato} de ${quien}` };
      const entrada = { rubros: [{ clave: '600', nombre: 'Clientes' }], papeles: [papel] };
      await correr(una, 'avance.py', ['alcance', '--desde', '-'], { entrada });
    } else if (azar() < 0.5) {
      const pide = { area: 'Bancos', pide: `El papel ${entre(4)}.`, para: `2026-12-${10 + rato}` };
      const args = ['pedir', '--quien', quien, '--desde', '-'];
      await correr(una, 'solicitudes.py', args, { entrada: [pide] });
      await correr(una, 'solicitudes.py', ['mandado', '--quien', quien]);
      const fecha = ['--cual', 'informe', '--fecha', `2027-03-${10 + rato}`, '--quien', quien];
      await correr(una, 'calendario.py', ['anotar', ...fecha]);
    } else {
      const final = { desde: '2026-10', hasta: '2026-12', cierre: `2026-12-${10 + rato}` };
      const args = ['decidir', '--quien', quien, '--desde', '-'];
      await correr(una, 'visitas.py', args, { entrada: { final } });
    }
  }

  for (let rato = 0; rato < RATOS; rato++) {
    // Una se va a medio día y regresa al final.
    if (rato === 5) sincronizador.apagar(1);
    if (rato === 12) sincronizador.apagar(1, false);
    await Promise.all([
      ...compus.map(async una => {
        const cual = azar();
        if (cual < 0.55) await contestar(una);
        else if (cual < 0.75) await decidir(una, rato);
        else if (cual < 0.85) await traer(una);
        else await (azar() < 0.5 ? traer : vuelta)(una, { muere: 100 + entre(900) });
      }),
      ...[100, 400, 800].map(
        cuando =>
          new Promise<void>(listo =>
            setTimeout(() => {
              for (let n = 0; n < 3; n++) sincronizador.paso();
              listo();
            }, cuando),
          ),
      ),
    ]);
  }
  for (let n = 0; n < 4; n++) {
    sincronizador.alCorriente();
    await Promise.all(compus.map(async una => [await traer(una), await dar(una)]));
  }
  const fallas = Object.fromEntries(sincronizador.fallas);
  const cual = `SEMILLA=${semilla} ${JSON.stringify(fallas)}, ${mandadas.length} respuestas`;
  console.log(cual);

  for (const { rid, para, clase, id, eleccion } of mandadas) {
    const deQuien = `${clase} ${id} (${eleccion}) de ${QUIENES[para]}, ${cual}`;
    for (const [n, una] of compus.entries()) {
      const suya = una.leer('del_equipo.json').aplicadas[rid];
      assert.equal(Boolean(suya), n === para, `sólo la aplica su compu: ${deQuien}`);
      if (!suya) continue;
      assert.ok(suya.estado === 'aplicada' || suya.razon, deQuien);
      const veces = {
        pendiente: () =>
          eleccion === 'asi'
            ? renglones(una, 'respuestas_pendientes.jsonl').filter(r => r.vez === rid)
            : una
                .leer('pendientes.json')
                .pendientes.flatMap((p: Dicho) => p.platica_socio ?? [])
                .filter((p: Dicho) => p.decision === rid),
        pregunta: () =>
          una.leer('preguntas.json').preguntas.filter((q: Dicho) => q.respuesta?.vez === rid),
        papel: () =>
          renglones(una, 'sellos.jsonl').filter(s => s.decide === 'aprobar' && s.vez === rid),
      }[clase]!();
      assert.equal(veces.length, suya.estado === 'aplicada' ? 1 : 0, `una vez: ${deQuien}`);
    }
  }
  for (const [n, una] of compus.entries())
    for (const { id, texto } of renglones(una, 'respuestas_pendientes.jsonl'))
      assert.match(
        texto,
        new RegExp(`${id} de ${QUIENES[n]}`),
        `cada respuesta en lo suyo, ${cual}`,
      );

  const cuenta = (una: Compu) => {
    const { fechas, rubros, papeles, visitas } = una.leer('avance.json').ejercicios[2026];
    const pedidas = existsSync(join(una.trabajo, '_control/solicitudes.json'))
      ? una.leer('solicitudes.json').ejercicios[2026]
      : { solicitudes: [], correos: [] };
    const pide = Object.fromEntries(
      pedidas.solicitudes.map(({ id, ...suya }: Dicho) => [id, suya]),
    );
    const correos = pedidas.correos.map(({ cosas, ...uno }: Dicho) => ({
      ...uno,
      cosas: cosas.map((id: string) => pide[id].pide).sort(),
    }));
    const alcance = papeles.map(({ rubro, nombre }: Dicho) => `${rubro} ${nombre}`);
    const cosas = Object.values(pide).sort((a: Dicho, b: Dicho) => (a.pide < b.pide ? -1 : 1));
    return {
      rubros,
      alcance,
      visitas,
      fechas,
      cosas,
      correos,
      ficha: readFileSync(join(una.trabajo, FICHA), 'utf8'),
    };
  };
  const [deAna, ...otras] = compus.map(cuenta);
  for (const otra of otras) assert.deepEqual(otra, deAna, cual);
  const guardado = compus.flatMap(({ trabajo }) => {
    const donde = join(trabajo, '_control/reemplazados');
    const suyos = existsSync(donde) ? readdirSync(donde) : [];
    return suyos.map(uno => readFileSync(join(donde, uno), 'utf8'));
  });
  for (const renglon of escritos)
    assert.ok(
      [deAna!.ficha, ...guardado].some(uno => uno.includes(renglon)),
      `${renglon} ${cual}`,
    );
});
