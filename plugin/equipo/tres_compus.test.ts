// Una tarde de tres compus con la misma auditoría, relojes que no van iguales y un sincronizador que se porta mal.
//
//     SEMILLA=7 npm run prueba -- plugin/equipo/tres_compus.test.ts       una que falló, otra vez
//     MINUTOS=60 npm run prueba -- plugin/equipo/tres_compus.test.ts      tardes distintas, durante una hora
import assert from 'node:assert/strict';
import { appendFileSync, existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../suplentes/nube/servidor.ts';
import { azarDe, crearSincronizador } from '../../suplentes/sincronizador/sincronizador.ts';
import { python } from '../de-prueba.ts';
import {
  CON_OTRO_RELOJ,
  type Compu,
  compusDe,
  conReloj,
  type Dicho,
  ENTREGAR,
  visto,
} from './de-prueba.ts';

const casa = carpetaPasajera();
const reloj = join(casa, 'reloj.py');
let nube: NubeAbierta;
before(async () => {
  writeFileSync(reloj, CON_OTRO_RELOJ);
  nube = await abrirNube(join(casa, 'nube'));
});
after(() => nube.cerrar());

const RATOS = 14;
const HORA = 3600;
const QUIENES = ['Ana', 'Luis', 'Julián'] as const;
const FICHA = 'EMPRESA_Añil, S.A.md';

/** Entrega un papel, con su cifra y quién lo hizo, si nadie lo lleva. */
const HACER = `
import sys
from pathlib import Path
from openpyxl import Workbook
from expediente import avance
from papeles.hechura import corridas, entregas
trabajo, nombre, cifra, quien = Path(sys.argv[1]), *sys.argv[2:]
corrida, archivo = f"20261009-{int(cifra):06d}", f"{nombre} (AGENTE).xlsx"
with avance.cambiar(trabajo, "2026") as del_ano:
    avance.agregar_rubro(del_ano, "700", "Gastos")
    papel = avance.agregar_papel(del_ano, "700", nombre)
    if papel["estado"] == "pendiente":
        mesa = entregas.mesa(trabajo, corrida)
        mesa.mkdir(parents=True)
        libro = Workbook()
        libro.active.append(["Saldo", int(cifra), quien])
        libro.save(mesa / archivo)
        corridas.anotar(trabajo, corrida, ejercicio="2026", rubro="700", papel=nombre, entrega=[f"entregas/{archivo}"])
        entregas.entregar(trabajo, corrida, [archivo], "entregas")
        avance.poner_estado(papel, "listo", corrida=corrida)
        print("hecho")`;

/** Corrige un papel que ya entregó. */
const CORREGIR = `
import sys
from pathlib import Path
from openpyxl import load_workbook
from expediente import avance
from papeles.hechura import corridas, entregas
trabajo, nombre, cifra = Path(sys.argv[1]), *sys.argv[2:]
corrida, archivo = f"20261010-{int(cifra):06d}", f"{nombre} (AGENTE).xlsx"
mesa = entregas.mesa(trabajo, corrida)
mesa.mkdir(parents=True)
libro = load_workbook(trabajo / "entregas" / archivo)
libro.active["B1"] = int(cifra)
libro.save(mesa / archivo)
corridas.anotar(trabajo, corrida, ejercicio="2026", rubro="700", papel=nombre, entrega=[f"entregas/{archivo}"])
entregas.entregar(trabajo, corrida, [archivo], "entregas")
with avance.cambiar(trabajo, "2026") as del_ano:
    avance.poner_estado(avance.buscar(del_ano, "700", nombre), "listo", corrida=corrida)`;

const FECHAR = `
import sys
from pathlib import Path
from expediente import avance, legajo
casa, quien = Path(sys.argv[1]), "Julián Ortega"
with avance.cambiar(casa, "2026") as del_ano:
    legajo.anotar(casa, "2026", del_ano, "fechar", quien, {"fechado": {"fecha": "2027-03-28", "quien": quien}})`;

/** Lo que dice cada libro: su cifra y quién lo hizo; null si no abre. Con una cifra, además se la cambia. */
const LIBROS = `
import json, sys
from openpyxl import load_workbook
def leer(ruta, cifra=None):
    try:
        libro = load_workbook(ruta)
        dice = [libro.active["B1"].value, libro.active["C1"].value]
    except Exception:
        return None
    if cifra and dice[1]:
        libro.active["B1"] = int(cifra)
        libro.save(ruta)
    return dice
cifra, *rutas = sys.argv[1:]
print(json.dumps([leer(ruta, cifra) for ruta in rutas]))`;
const libros = (rutas: readonly string[], cifra = 0): ([number, string | null] | null)[] =>
  JSON.parse(python(['-c', LIBROS, String(cifra || ''), ...rutas]).salida.trim());

interface Mandada {
  rid: string;
  para: number;
  clase: string;
  id: string;
  eleccion: string;
}

/** Una fecha que alguien puso, con la que vio ahí. */
interface Puesta {
  de: number;
  fecha: string;
  vio?: string;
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

async function unaTarde(semilla: number): Promise<void> {
  const azar = azarDe(semilla);
  const entre = (n: number) => Math.floor(azar() * n);
  const compu = compusDe(casa);
  const prueba = `tarde ${semilla}`;
  const compus = [
    compu(prueba, 'nube-encargada.json'),
    compu(prueba, 'nube-auxiliar.json'),
    compu(prueba, 'nube-socio.json'),
  ];
  const relojes = [HORA, -HORA, 0].map((atrasa, n) => conReloj(reloj, atrasa, compus[n]!));
  const carpetas = compus.map(({ equipo }) => equipo);
  const sincronizador = crearSincronizador(carpetas, semilla, { sharepoint: true });
  assert.equal(python(['-c', ENTREGAR, compus[0]!.trabajo]).salida, '');
  for (const [n, una] of compus.entries()) conLoSuyo(una, QUIENES[n]!);

  const mandadas: Mandada[] = [];
  const escritos: string[] = [];
  const puestas: Puesta[] = [];
  const cuentas = { agregadas: new Set<string>(), quitadas: new Set<string>() };
  /** De cada papel entregado, las cifras que le puso alguien. */
  const suyas = new Map<string, number[]>();
  let cifra = semilla % 1000;
  const correr = (una: Compu, programa: string, args: string[], mas: object = {}) =>
    relojes[compus.indexOf(una)]!(programa, args, mas);
  const traer = (una: Compu, mas?: object) =>
    correr(una, 'en_equipo.py', ['traer', '--json', '--espera', '20'], mas);
  const vuelta = (una: Compu, mas?: object) =>
    correr(una, 'del_equipo.py', ['vuelta', '--con-espera', '--trabajo', una.trabajo], mas);
  const dar = async (una: Compu): Promise<Dicho> => (await vuelta(una)).dicho?.auditorias[0];
  const sinMicrosoft = { VAREMO_MICROSOFT: join(casa, 'sin microsoft') };
  const armar = (una: Compu) =>
    correr(una, 'legajo.py', ['armar'], { entorno: { ...una.entorno, ...sinMicrosoft } });
  const delAno = (una: Compu): Dicho => {
    const ruta = join(una.trabajo, '_control/avance.json');
    return existsSync(ruta) ? (una.leer('avance.json').ejercicios[2026] ?? {}) : {};
  };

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

  /** Agrega una cuenta a las que ve, o quita una de ellas. */
  async function cambiarCuentas(una: Compu): Promise<void> {
    const rubro = delAno(una).rubros?.find(({ clave }: Dicho) => clave === '500');
    const hay: Dicho[] = rubro?.cuentas ?? [];
    const quitada = hay.length > 2 && azar() < 0.3 ? hay[entre(hay.length)].cuenta : null;
    const nueva = quitada ? null : `${1100 + ++cifra} Cuenta`;
    const dichas = [nueva ? { cuenta: nueva, saldo: 1 } : { cuenta: quitada, sale: true }];
    const entrada = { rubros: [{ clave: '500', nombre: 'Bancos', cuentas: dichas }] };
    const { falla } = await correr(una, 'avance.py', ['alcance', '--desde', '-'], { entrada });
    assert.equal(falla, null);
    if (nueva) cuentas.agregadas.add(nueva);
    if (quitada) cuentas.quitadas.add(quitada);
  }

  async function ponerFecha(una: Compu): Promise<void> {
    const vio = delAno(una).fechas?.informe?.fecha;
    const fecha = new Date(Date.UTC(2027, 0, 1 + puestas.length)).toISOString().slice(0, 10);
    const de = compus.indexOf(una);
    puestas.push({ de, fecha, vio });
    const args = ['anotar', '--cual=informe', `--fecha=${fecha}`, `--quien=${QUIENES[de]}`];
    assert.equal((await correr(una, 'calendario.py', args)).falla, null);
  }

  async function hacerPapel(una: Compu): Promise<void> {
    const [quien, nombre] = [QUIENES[compus.indexOf(una)]!, `Gasto ${1 + entre(3)}`];
    const args = [una.trabajo, nombre, String(++cifra), quien];
    const { salida } = python(['-c', HACER, ...args]);
    if (salida.trim() === 'hecho') suyas.set(`${nombre} de ${quien}`, [cifra]);
    else assert.equal(salida, '');
    await armar(una);
  }

  const copiasDe = (una: Compu): string[] => {
    const legajo = join(una.equipo, 'Legajo 2026 (Varemo)/Por aprobar');
    const hay = existsSync(legajo) ? (readdirSync(legajo, { recursive: true }) as string[]) : [];
    return hay.filter(uno => /Gasto \d.*\.xlsx$/.test(uno)).map(uno => join(legajo, uno));
  };

  /** Alguien corrige la copia que ve, la haya hecho quien la haya hecho. */
  function corregir(una: Compu): void {
    const copias = copiasDe(una);
    if (copias.length === 0) return;
    const cual = copias[entre(copias.length)]!;
    const [dice] = libros([cual], ++cifra);
    const nombre = /Gasto \d/.exec(cual)![0];
    if (dice?.[1]) suyas.get(`${nombre} de ${dice[1]}`)!.push(cifra);
  }

  async function decidir(una: Compu, rato: number): Promise<void> {
    const quien = QUIENES[compus.indexOf(una)]!;
    const que = azar();
    if (que < 0.15) {
      const renglon = `- Lo anotó ${quien} en el rato ${rato}.`;
      appendFileSync(join(una.trabajo, FICHA), `${renglon}\n`);
      escritos.push(renglon);
    } else if (que < 0.3) {
      const papel = { rubro: '600', nombre: `Papel ${rato} de ${quien}` };
      const entrada = { rubros: [{ clave: '600', nombre: 'Clientes' }], papeles: [papel] };
      await correr(una, 'avance.py', ['alcance', '--desde', '-'], { entrada });
    } else if (que < 0.5) await cambiarCuentas(una);
    else if (que < 0.7) await ponerFecha(una);
    else if (que < 0.85) {
      const pide = { area: 'Bancos', pide: `El papel ${entre(4)}.`, para: `2026-12-${10 + rato}` };
      const args = ['pedir', '--quien', quien, '--desde', '-'];
      await correr(una, 'solicitudes.py', args, { entrada: [pide] });
      await correr(una, 'solicitudes.py', ['mandado', '--quien', quien]);
    } else {
      const final = { desde: '2026-10', hasta: '2026-12', cierre: `2026-12-${10 + rato}` };
      const args = ['decidir', '--quien', quien, '--desde', '-'];
      await correr(una, 'visitas.py', args, { entrada: { final } });
    }
  }

  async function hacerAlgo(una: Compu, rato: number): Promise<void> {
    const que = azar();
    if (que < 0.3) await contestar(una);
    else if (que < 0.6) await decidir(una, rato);
    else if (que < 0.7) await hacerPapel(una);
    else if (que < 0.78) corregir(una);
    else if (que < 0.86) await armar(una);
    else if (que < 0.93) await traer(una);
    else await (azar() < 0.5 ? traer : vuelta)(una, { muere: 100 + entre(900) });
  }

  for (let rato = 0; rato < RATOS; rato++) {
    // Una se va a medio día y regresa al final.
    if (rato === 5) sincronizador.apagar(1);
    if (rato === 12) sincronizador.apagar(1, false);
    await Promise.all([
      ...compus.map(async una => [await hacerAlgo(una, rato), await hacerAlgo(una, rato)]),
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
    await Promise.all(compus.map(armar));
  }
  const fallas = Object.fromEntries(sincronizador.fallas);
  const cual = `SEMILLA=${semilla} ${JSON.stringify(fallas)}, ${mandadas.length} respuestas, ${suyas.size} papeles, ${puestas.length} fechas`;
  console.log(cual);

  revisarRespuestas(compus, mandadas, cual);

  const cuenta = (una: Compu) => {
    const { fechas, rubros, papeles, visitas } = delAno(una);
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
    const alcance = papeles.map(({ rubro, nombre, n }: Dicho) => `${rubro} ${nombre} ${n ?? ''}`);
    const cosas = Object.values(pide).sort((a: Dicho, b: Dicho) => (a.pide < b.pide ? -1 : 1));
    const ficha = existsSync(join(una.trabajo, FICHA))
      ? readFileSync(join(una.trabajo, FICHA), 'utf8')
      : '';
    return { rubros, alcance, visitas, fechas, cosas, correos, ficha };
  };
  const [deAna, ...otras] = compus.map(cuenta);
  for (const otra of otras) assert.deepEqual(otra, deAna, cual);
  const guardado = compus.flatMap(({ trabajo }) => {
    const donde = join(trabajo, '_control/reemplazados');
    const hay = existsSync(donde) ? readdirSync(donde) : [];
    return hay.map(uno => readFileSync(join(donde, uno), 'utf8'));
  });
  for (const renglon of escritos)
    assert.ok(
      [deAna!.ficha, ...guardado].some(uno => uno.includes(renglon)),
      `${renglon} ${cual}`,
    );

  // Y lo que de eso se dice en pocos renglones, se abre entero.
  for (const una of compus)
    for (const { completo, renglones } of una
      .leer('en_comun.json')
      .ejercicios[2026].cambiado.filter(({ que }: Dicho) => que === 'preparado')) {
      const entero = readFileSync(join(una.trabajo, completo), 'utf8');
      assert.ok(entero.includes(renglones[0] ?? ''), `${renglones[0]}, ${cual}`);
    }

  // Lo que alguien agregó está; lo que alguien quitó después de verlo, no.
  const delArea = deAna!.rubros.find(({ clave }: Dicho) => clave === '500')?.cuentas ?? [];
  assert.deepEqual(
    delArea.map((una: Dicho) => una.cuenta).sort(),
    [...cuentas.agregadas].filter(una => !cuentas.quitadas.has(una)).sort(),
    cual,
  );

  // Cada fecha vale, la cambió alguien que la vio, o se le dijo a quien la puso; y a nadie se le dice la de otro.
  const dichas = compus.map((una): string[] =>
    una
      .leer('en_comun.json')
      .ejercicios[2026].cambiado.flatMap(({ versiones }: Dicho) => versiones ?? [])
      .flatMap(({ antes }: Dicho) => (antes?.anotada ? antes.fecha : [])),
  );
  const seSabe = new Set<string>();
  for (const ultima of [deAna!.fechas?.informe?.fecha, ...dichas.flat()])
    for (let una = ultima; una && !seSabe.has(una); ) {
      seSabe.add(una);
      una = puestas.find(({ fecha }) => fecha === una)?.vio;
    }
  for (const { de, fecha } of puestas)
    assert.ok(seSabe.has(fecha), `${fecha} de ${QUIENES[de]}, ${cual}`);
  for (const [n, suyas] of dichas.entries())
    for (const una of suyas)
      assert.ok(
        puestas.some(({ de, fecha }) => de === n && fecha === una),
        `${una} no la puso ${QUIENES[n]}, ${cual}`,
      );

  await revisarPapeles();
  await cerrarSinQueSepa();

  /** El socio cierra el legajo mientras Ana, sin internet, corrige y aprueba otra vez un papel suyo. */
  async function cerrarSinQueSepa(): Promise<void> {
    const socio = compus[2]!;
    const [autor, quien] = [compus[0]!, QUIENES[0]];
    const nombre: string | undefined = [...suyas.keys()]
      .find(una => una.endsWith(quien))
      ?.split(' de ')[0];
    if (!nombre) return console.log(`${cual}: ${quien} no hizo ninguno`);
    const todos = async () => {
      for (let n = 0; n < 3; n++) {
        sincronizador.alCorriente();
        for (const una of compus) {
          await traer(una);
          await dar(una);
          await armar(una);
        }
      }
    };
    const hora = '2027-05-20T18:00:00.000Z';
    const aprobar = async () => {
      const args = ['aprobar', '--rubro=700', `--nombre=${nombre}`, '--quien=Ana', '--confirmado'];
      const { dicho, falla } = await correr(autor, 'avance.py', args, { hora });
      assert.match(falla ?? 'ya está aprobado', /ya está aprobado/, cual);
      if (dicho?.cambio) {
        const revisado = ['revisado', `--id=${dicho.cambio}`, '--razon=Está bien'];
        await correr(autor, 'huellas.py', revisado);
        assert.ok((await correr(autor, 'avance.py', args, { hora })).dicho.ok, cual);
      }
      await armar(autor);
    };
    await aprobar();
    assert.equal(python(['-c', FECHAR, socio.trabajo], socio.opciones).salida, '');
    await todos();
    const [sellada] = libros([join(autor.trabajo, 'entregas', `${nombre} (AGENTE).xlsx`)]);
    const cerro = await correr(socio, 'legajo.py', ['cerrar', '--quien=Julián'], { hora });
    if (cerro.falla) return console.log(`${cual}: ${cerro.falla}`);
    assert.equal(python(['-c', CORREGIR, autor.trabajo, nombre, String(++cifra)]).salida, '');
    await aprobar();
    await todos();
    // Si otra compu también lo hizo, el de Ana puede llevar número.
    const delLegajo = new Set<string>();
    for (const { equipo } of compus) {
      const area = join(equipo, 'Legajo 2026 (Varemo)/700 GASTOS');
      const suyos: string[] = readdirSync(area).filter(una => una.startsWith(nombre));
      const dicen = libros(suyos.map(una => join(area, una)));
      const deAna = suyos.flatMap((una, n) =>
        dicen[n]?.[1] === quien ? [[una, dicen[n]![0]]] : [],
      );
      const [aparte, sellado] = deAna.map(([una]) => una as string) as [string, string];
      assert.deepEqual(
        deAna.map(([, dice]) => dice),
        [cifra, sellada![0]],
        cual,
      );
      assert.equal(aparte, sellado.replace('.xlsx', ' (después del cierre).xlsx'), cual);
      delLegajo.add(aparte);
    }
    const { cambiados } = (await armar(socio)).dicho;
    const dichos = cambiados.map(({ archivo, que }: Dicho) => [archivo, que]);
    assert.deepEqual(
      dichos,
      [...delLegajo].map(una => [`700 GASTOS/${una}`, 'nuevo']),
      cual,
    );
  }

  /** Cada entrega es de su autor, con lo que alguien le corrigió a ella. */
  async function revisarPapeles(): Promise<void> {
    const entregados = [...suyas.keys()].map(una => {
      const [nombre, quien] = una.split(' de ') as [string, (typeof QUIENES)[number]];
      const { trabajo } = compus[QUIENES.indexOf(quien)]!;
      return { una, quien, ruta: join(trabajo, 'entregas', `${nombre} (AGENTE).xlsx`) };
    });
    const leer = () => libros(entregados.map(({ ruta }) => ruta));
    for (const [n, dice] of leer().entries()) {
      const { quien, una } = entregados[n]!;
      assert.ok(dice, `${una} abre, ${cual}`);
      assert.equal(dice[1], quien, `${una}, ${cual}`);
      assert.ok(suyas.get(una)!.includes(dice[0]), `${una} dice ${dice[0]}, ${cual}`);
    }
    // Ya con todo en calma, lo que alguien corrige en otra compu llega a su entrega.
    const [primero] = entregados;
    if (!primero) return;
    const otra = compus[(QUIENES.indexOf(primero.quien) + 1) % 3]!;
    const copias = copiasDe(otra).filter(ruta => ruta.includes(primero.una.split(' de ')[0]!));
    const dichas = libros(copias);
    const { copia } = (await dar(otra)).espera.compus
      .find(({ persona }: Dicho) => persona.startsWith(primero.quien))
      .papeles.find(({ nombre }: Dicho) => primero.una.startsWith(nombre));
    if (!copia?.lugar.startsWith('Por aprobar')) return;
    const suya = copias.find(
      (ruta, n) => ruta.endsWith(copia.lugar) && dichas[n]?.[1] === primero.quien,
    );
    assert.ok(suya, `la copia de ${primero.una} llegó, ${cual}`);
    libros([suya], ++cifra);
    sincronizador.alCorriente();
    await armar(compus[QUIENES.indexOf(primero.quien)]!);
    assert.equal(libros([primero.ruta])[0]![0], cifra, `lo corregido en ${primero.una}, ${cual}`);
  }
}

/** Cuántas veces quedó esa respuesta en los registros de su compu. */
const quedo = (una: Compu, { rid, clase, eleccion }: Mandada): number =>
  ({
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
  })[clase]!().length;

/** Cada respuesta la aplica una vez su compu, en lo suyo; la que no, se le dice a quien la mandó. */
function revisarRespuestas(compus: readonly Compu[], mandadas: readonly Mandada[], cual: string) {
  for (const mandada of mandadas) {
    const { rid, para, clase, id, eleccion } = mandada;
    const deQuien = `${clase} ${id} (${eleccion}) de ${QUIENES[para]}, ${cual}`;
    for (const [n, una] of compus.entries()) {
      const suya = una.leer('del_equipo.json').aplicadas[rid];
      assert.equal(Boolean(suya), n === para, `sólo la aplica su compu: ${deQuien}`);
      if (!suya) continue;
      const aplicada = suya.estado === 'aplicada';
      assert.ok(aplicada || suya.razon, deQuien);
      const veces = quedo(una, mandada);
      // Si alguien ya había contestado lo mismo, queda la suya; lo que se le escribe al asistente, de los dos.
      const yaEstabaAsi = mandadas.some(
        otra =>
          [otra.para, otra.clase, otra.id, otra.eleccion].join() ===
            [para, clase, id, eleccion].join() && quedo(una, otra) === 1,
      );
      if (aplicada && eleccion !== 'platica' && veces === 0 && yaEstabaAsi) continue;
      assert.equal(veces, aplicada ? 1 : 0, `una vez: ${deQuien}`);
    }
  }
  for (const [n, una] of compus.entries())
    for (const { id, texto } of renglones(una, 'respuestas_pendientes.jsonl'))
      assert.match(
        texto,
        new RegExp(`${id} de ${QUIENES[n]}`),
        `cada respuesta en lo suyo, ${cual}`,
      );
}

test('tres compus acaban con la misma cuenta, cada papel es de su autor y a quien perdió algo se le dijo', async () => {
  const hasta = Date.now() + 60_000 * Number(process.env.MINUTOS || 0);
  await unaTarde(Number(process.env.SEMILLA) || 7);
  while (Date.now() < hasta) await unaTarde(Math.floor(Math.random() * 1e6));
});
