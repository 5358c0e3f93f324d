import assert from 'node:assert/strict';
import test from 'node:test';
import { comoBloque } from '../../../agenda/semana/comun/leer.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Decision } from '../../decisiones/comun/registros.ts';
import { alDia } from './al_dia.ts';
import { copiasDe, lasDeOtroEquipo } from './de_esa.ts';
import { resumenJunto } from './juntar.ts';
import { lasQueNoVanEnOtra, lasQueSeSiguen } from './las_que_cuentan.ts';
import type { CopyEntry, CopyListing, QuienMiraLaTabla } from './registros.ts';
import { conQuienFirma, porMandar, sinFirma } from './sin_firma.ts';
import { paraTabla } from './tabla.ts';
import { cadaPapelUnaVez } from './una_vez.ts';
import { entiendePlatica, entiendeSocio, versionMenor } from './version.ts';
import { conLoDecidido, contestadoEnEquipo } from './ya_decidido.ts';

const MINUTO = 60_000;
const AHORA = new Date(2026, 10, 6, 13, 5).getTime();
const hace = (minutos: number) => new Date(AHORA - minutos * MINUTO).toISOString();

const copia = (suyo: Partial<CopyEntry> = {}): CopyEntry => ({
  empresa: 'e1',
  ejercicio: '2026',
  compu: 'c1',
  persona: 'Ana Ruiz',
  hora: hace(3),
  en_linea: true,
  resumen: { empresa: 'Gamma' },
  ...suyo,
});
const tabla = (vistas: CopyEntry[], quien?: QuienMiraLaTabla, mas?: CopyListing) =>
  paraTabla({ copia: true, vistas, ...mas }, AHORA, quien);
const fila = (vistas: CopyEntry[], quien?: QuienMiraLaTabla, mas?: CopyListing) =>
  tabla(vistas, quien, mas).filas[0]!;
const textos = (pastillas: { texto: string }[]) => pastillas.map(({ texto }) => texto).join(', ');

test('lo que se hizo en cada compu se suma; lo que es de toda la auditoría cuenta una vez', () => {
  const [una, otra] = [
    copia({
      resumen: {
        avance: { papeles: 10, terminados: 3, por_aprobar: 1 },
        te_espera: { avisos: 2, para_decidir: 3, para_decidir_de_todas: 1 },
        equipo: { iguales: 2 },
      },
    }),
    copia({
      compu: 'c2',
      resumen: {
        avance: { papeles: 10, terminados: 2, en_curso: 1 },
        te_espera: { avisos: 2, para_decidir: 2, para_decidir_de_todas: 1 },
        equipo: { iguales: 1, diferencias: 4 },
      },
    }),
  ];
  const { avance, te_espera, equipo } = resumenJunto([una, otra]);
  assert.deepEqual(avance, {
    papeles: 10,
    terminados: 5,
    en_curso: 1,
    por_aprobar: 1,
    por_hacer: 4,
  });
  assert.deepEqual([te_espera?.avisos, te_espera?.para_decidir], [2, 4]);
  assert.equal(te_espera?.autorizar, undefined);
  // La que está apagada desde ayer no sabe que ya se decidió.
  const yaDecidida = copia({
    resumen: { avance: { papeles: 10 }, te_espera: { para_decidir: 0 } },
  });
  assert.equal(resumenJunto([yaDecidida, otra]).te_espera?.para_decidir, 1);
  // La que apenas se une todavía no trae nada de toda la auditoría.
  const fechas = [{ titulo: 'Informe', fecha: '2027-03-29' }];
  const conFechas = copia({ compu: 'c2', hora: hace(50), resumen: { ...otra.resumen, fechas } });
  assert.deepEqual(resumenJunto([copia({ resumen: { fechas: [] } }), conFechas]).fechas, fechas);
  assert.deepEqual(equipo, { iguales: 3, diferencias: 4 });
  assert.deepEqual(resumenJunto([una, { ...otra, error: 'Se dañó' }]), una.resumen);
  // Lo de una compu de otra versión no se lleva a la tabla entera.
  const rara = { empresa: 'Gamma', avance: null, te_espera: 3, equipo: [], fechas: 'pronto' };
  const mala = copia({ resumen: rara as never });
  assert.equal(fila([mala, otra]).avance[0]?.texto, '2 terminados');
});

test('lo que ya se decidió deja de contarse mientras va en camino, hasta que su compu manda otra copia', () => {
  const resumen = {
    avance: { por_aprobar: 2 },
    te_espera: { para_decidir: 2, para_decidir_de_todas: 1, autorizar: 1 },
    semana: {
      revisor: 'p1',
      firma: { revisar: ['Caja', 'Bancos'] },
      decidir: [
        { para: 'socio', tipo: 'autorizar', id: 'C1' },
        { para: 'socio', tipo: 'autorizar', id: 'C2' },
        { para: 'encargado', tipo: 'materialidad' },
        { para: 'socio', tipo: 'marcha' },
      ],
    },
  };
  const copias = [copia({ resumen, hora: hace(60) }), copia({ resumen, compu: 'c2' })];
  const van = (estado: Decision['estado'], minutos: number) =>
    (
      ['aprobar', 'autorizar', 'asi_materialidad', 'calidad_terminar', 'marcha_concluir'] as const
    ).map(tipo => ({
      id: tipo,
      tipo,
      objeto: { papel: 'Bancos', correccion: 'C1' },
      empresa: 'e1',
      ejercicio: '2026',
      compu: 'c1',
      estado,
      decidida: hace(minutos),
    }));
  const espera = (decisiones: Decision[]) => textos(fila(conLoDecidido(copias, decisiones)).espera);
  // El papel y lo insistido eran de una compu; la materialidad, de toda la auditoría.
  // Ni una copia más nueva de la otra la vuelve a pedir, si la primera todavía no la aplica.
  for (const va of [van('por_aplicar', 1), van('aplicada', 1), van('por_aplicar', 10)])
    assert.equal(espera(va), '3 para revisar, 2 para decidir, 1 por autorizar');
  const semana = comoBloque(conLoDecidido(copias, van('por_aplicar', 1))[0]!.resumen!.semana)!;
  assert.deepEqual([semana.firma.revisar, semana.firma.n_revisar], [['Caja'], 1]);
  assert.equal(semana.revisor, null);
  assert.deepEqual(
    semana.decidir.map(({ id }) => id),
    ['C2'],
  );
  assert.deepEqual(semana.n_decidir, { socio: 1, encargado: 0 });
  for (const ya of [van('no_aplicada', 1), van('aplicada', 90)])
    assert.equal(espera(ya), '4 para revisar, 3 para decidir, 2 por autorizar');
  // Al que esperaba su firma le pidió un cambio, y luego lo aprobó: se quita una vez.
  const firma = { socio: ['Ventas'], n_socio: 1, revisar: ['Caja'], n_revisar: 1 };
  const deVentas = van('por_aplicar', 1).map(una => ({ ...una, objeto: { papel: 'Ventas' } }));
  const cambio = { ...deVentas[0]!, tipo: 'cambio_papel' as const };
  for (const suyas of [[cambio], [cambio, deVentas[0]!]]) {
    const con = copia({ resumen: { ...resumen, semana: { ...resumen.semana, firma } } });
    const { n_revisar, n_socio } = comoBloque(
      conLoDecidido([con], suyas)[0]!.resumen!.semana,
    )!.firma;
    assert.deepEqual([n_socio, n_revisar], [0, 1]);
  }
  // Al que nadie ha firmado le pidió un cambio: no se le pide a quien lo pidió, mientras no se atienda.
  const deCaja = {
    ...cambio,
    objeto: { rubro: '500', papel: 'Caja' },
    estado: 'aplicada' as const,
  };
  // Si se volvió a hacer, le toca otra vez; si ya esperaba al encargado, pedirle otro no quita ninguno.
  for (const [decidida, cambios, faltan, desde, en, esta] of [
    [hace(1), [], 1],
    [hace(90), [cambio.id], 1],
    [hace(90), ['de otro'], 2],
    [hace(90), [cambio.id], 2, hace(70)],
    [hace(1), [], 2, hace(100), 'terminados'],
    // Lo pidió desde su celular, y en su compu es quien lo atiende.
    [hace(90), [cambio.id], 2, undefined, undefined, 'c1'],
  ] as const) {
    const empezados = [{ rubro: '500', nombre: 'Caja', en: [en ?? 'por_aprobar'], cambios, desde }];
    const con = copia({ resumen: { ...resumen, empezados }, hora: hace(60) });
    const suyo = conLoDecidido([con], [{ ...deCaja, decidida }], esta)[0]!.resumen!;
    const { n_revisar } = comoBloque(suyo.semana)!.firma;
    assert.deepEqual([suyo.avance!.por_aprobar, n_revisar], [faltan, faltan]);
  }
  // Dos rubros tienen el suyo con el mismo nombre: aprobó uno, y al otro le pidió un cambio.
  const sumarias = ['100', '200'].map(rubro => ({ rubro, nombre: 'Sumaria', en: ['por_aprobar'] }));
  const deLosDos = [deVentas[0]!, cambio].map((una, i) => ({
    ...una,
    objeto: { rubro: sumarias[i]!.rubro, papel: 'Sumaria' },
  }));
  const conDos = copia({ resumen: { ...resumen, empezados: sumarias } });
  assert.equal(conLoDecidido([conDos], deLosDos)[0]!.resumen!.avance!.por_aprobar, 0);
  // Lo que sólo estaba en una compu sin acceso ya no se decide en su copia.
  const [fuera] = conLoDecidido([copia({ resumen, quitada: '2026-11-06' })], []);
  const queda = comoBloque(fuera!.resumen!.semana)!;
  assert.deepEqual([textos(fila([fuera!]).espera), fila([fuera!]).enLinea], ['', null]);
  assert.deepEqual([queda.decidir, queda.firma.n_revisar], [[], 0]);
  // Su compu mandó otra copia y sigue sin aplicarlo; de la materialidad, la otra no sabe.
  const sigue = van('por_aplicar', 90);
  assert.equal(espera(sigue), '4 para revisar, 2 para decidir, 2 por autorizar');
});

test('lo contestado en «De tu equipo» tampoco se cuenta mientras llega a la compu que lo tiene', () => {
  const decidir = ['P1', 'P2', 'P3'].map(id => ({ para: 'socio', tipo: 'pendiente', id }));
  const resumen = {
    avance: { por_aprobar: 3 },
    te_espera: { para_decidir: 3 },
    semana: { firma: { revisar: ['Caja', 'Bancos', 'Ventas'] }, decidir },
  };
  const respondida = { rid: 'r', estado: 'por_aplicar', fecha: hace(1) } as const;
  const papel = { id: 'K1', rubro: '500', nombre: 'Bancos', estado: 'listo' };
  const suyo = {
    compu: 'c1',
    pendientes: [
      { id: 'P1', clase: 'pendiente', respondida: { ...respondida, eleccion: 'asi' } },
      { id: 'P2', clase: 'pendiente', respondida: { ...respondida, eleccion: 'platica' } },
      {
        id: 'P3',
        clase: 'pendiente',
        respondida: { ...respondida, eleccion: 'asi', estado: 'aplicada' },
      },
    ] as const,
    papeles: [
      { ...papel, respondida: { ...respondida, eleccion: 'aprobar' } },
      // El que se regresó con un cambio tampoco espera revisión.
      { ...papel, nombre: 'Ventas', respondida: { ...respondida, eleccion: 'mejorar' } },
    ],
  };
  const espera = { activo: true, compus: [{ ...suyo, pendientes: [...suyo.pendientes] }] };
  const [queda] = conLoDecidido(
    [copia({ compu: 'c1a2b3', resumen })],
    contestadoEnEquipo('e1:2026', espera),
  );
  assert.equal(textos(fila([queda!]).espera), '1 para revisar, 2 para decidir');
  const semana = comoBloque(queda!.resumen!.semana)!;
  assert.deepEqual(
    [semana.firma.revisar, semana.decidir.map(({ id }) => id)],
    [['Caja'], ['P2', 'P3']],
  );
  // Los de quien firma se cuentan aparte, y también se contestan ahí.
  const te_espera = { pendientes: 0, del_socio: 2 };
  const [suya] = conLoDecidido(
    [copia({ compu: 'c1a2b3', resumen: { te_espera } })],
    contestadoEnEquipo('e1:2026', espera),
  );
  assert.equal(suya!.resumen!.te_espera!.del_socio, 1);
});

test('de una compu sin acceso sólo se suma lo que llevaba aprobado, y nada si su persona entró otra vez', () => {
  const resumen = (terminados: number, aprobados: number) => ({
    avance: { papeles: 40, terminados, aprobados, en_fila: 2 },
    te_espera: { para_decidir: 5 },
  });
  const antes = copia({ compu: 'c0', quitada: '2026-11-03', resumen: resumen(20, 12) });
  const junto = (persona: string) => {
    const { avance, te_espera } = resumenJunto([
      copia({ persona, resumen: resumen(21, 12) }),
      antes,
    ]);
    return [avance?.terminados, avance?.por_hacer, avance?.en_fila, te_espera?.para_decidir];
  };
  assert.deepEqual(junto('Ana Ruiz'), [21, 17, 2, 5]);
  assert.deepEqual(junto('Luis Soto'), [33, 5, 2, 5]);
  assert.equal(resumenJunto([antes]).avance?.terminados, 20);
  // El que también hizo otra persona se cuenta una vez.
  const con = (nombres: string[]) => ({
    avance: { papeles: 4, terminados: nombres.length, aprobados: nombres.length },
    empezados: nombres.map(nombre => ({ rubro: '500', nombre, en: ['terminados', 'aprobados'] })),
  });
  const deDos = [
    copia({ persona: 'Luis Soto', resumen: con(['Caja', 'Bancos', 'Ventas']) }),
    copia({ compu: 'c0', quitada: '2026-11-03', resumen: con(['Caja', 'Bancos', 'Nómina']) }),
  ];
  assert.equal(resumenJunto(cadaPapelUnaVez(deDos)).avance?.terminados, 4);
  // La copia de otra ya trae lo que se aprobó en ella.
  const sigue = { ...resumen(21, 13).avance, ya_cuenta: ['c0'] };
  const regreso = [copia({ compu: 'c1', resumen: { avance: sigue } }), antes];
  assert.equal(resumenJunto(regreso).avance?.terminados, 21);
  assert.deepEqual(
    lasQueNoVanEnOtra(regreso).map(({ compu }) => compu),
    ['c1'],
  );
  // La que se cambió por otra sin quitarle el acceso ya no sale, salvo que siga trabajando.
  const quedan = (hora: string) =>
    lasQueSeSiguen([
      copia({ resumen: { avance: sigue } }),
      copia({ compu: 'c0', hora, resumen: resumen(20, 12) }),
    ]).length;
  assert.deepEqual([quedan(hace(90)), quedan(hace(1))], [1, 2]);
});

test('el papel que hicieron dos compus se cuenta una vez, y el que ya no está en el alcance, ninguna', () => {
  const de = (papeles: Record<string, number>, salieron: string[] = []) => ({
    avance: { papeles: 5 - salieron.length, terminados: 2, por_aprobar: 2 },
    semana: { firma: { revisar: Object.keys(papeles) } },
    empezados: Object.entries(papeles).map(([nombre, minutos]) => {
      return { rubro: '500', nombre, desde: hace(minutos), en: ['terminados', 'por_aprobar'] };
    }),
    salieron: salieron.map(nombre => ({ rubro: '500', nombre })),
  });
  // El segundo, nadie lo había empezado.
  const fuera = ['Nómina', 'Intereses'];
  const copias = [
    copia({ compu: 'c1', hora: hace(1), resumen: de({ Bancos: 9, Caja: 9 }, fuera) }),
    copia({ compu: 'c2', hora: hace(2), resumen: de({ Bancos: 5, Nómina: 5 }) }),
    copia({ empresa: 'e2', compu: 'c2', resumen: de({ Bancos: 1, Caja: 1 }) }),
  ];
  const porRevisar = (esta?: string) =>
    cadaPapelUnaVez(copias, esta).map(({ resumen }) => comoBloque(resumen!.semana)!.firma.revisar);
  const { avance, espera } = fila(cadaPapelUnaVez(copias));
  assert.deepEqual([avance, espera].map(textos), ['2 terminados, 1 por hacer', '2 para revisar']);
  // El que se aprobó en una, y después otra lo hizo de nuevo, sólo se quita una vez.
  const va = { tipo: 'aprobar', objeto: { papel: 'Bancos' }, estado: 'por_aplicar' } as const;
  const decidida = { ...va, empresa: 'e1', ejercicio: '2026', compu: 'c1', decidida: hace(0) };
  const queda = cadaPapelUnaVez(conLoDecidido(copias, [decidida]));
  assert.equal(textos(fila(queda).espera), '2 para revisar');
  // El que aquí espera la visita final, y otra compu adelantó.
  const final = { rubro: '500', nombre: 'Hechos', sin_empezar: true, en: ['esperan'] };
  const aqui = { avance: { papeles: 5, esperan: 1 }, empezados: [{ ...final, desde: hace(0) }] };
  const suyo = [copia({ compu: 'c1', resumen: aqui }), copias[1]!].map(una => ({ ...una }));
  suyo[1]!.resumen = de({ Hechos: 9, Caja: 9 });
  for (const esta of ['c1', 'c2', null])
    assert.equal(textos(fila(cadaPapelUnaVez(suyo, esta)).avance), '2 terminados, 3 por hacer');
  // Vale el último, como en su copia; en el panel de una compu que lo hizo, el suyo.
  assert.deepEqual(porRevisar(), [['Caja'], ['Bancos'], ['Bancos', 'Caja']]);
  assert.deepEqual(porRevisar('c1'), [['Bancos', 'Caja'], [], ['Bancos', 'Caja']]);
  // El que ya se aprobó en una no espera a nadie, aunque otra lo acabara después.
  const { empezados, ...demas } = de({ Bancos: 9, Caja: 9 }, fuera);
  const aprobado = { ...empezados[0]!, en: ['terminados', 'aprobados'] };
  const avanzo = { ...demas, avance: { ...demas.avance, por_aprobar: 1, aprobados: 1 } };
  copias[0] = { ...copias[0]!, resumen: { ...avanzo, empezados: [aprobado, empezados[1]!] } };
  assert.equal(textos(fila(cadaPapelUnaVez(copias)).espera), '1 para revisar');
});

test('lo que lleva una compu cuya copia no está se cuenta como lo supo la que sí', () => {
  const en_otras = { c2: { terminados: 3, por_aprobar: 1 } };
  const una = copia({ resumen: { avance: { papeles: 9, terminados: 4, por_hacer: 5, en_otras } } });
  const otra = copia({ compu: 'c2bb', resumen: { avance: { papeles: 9, terminados: 5 } } });
  const cuantos = (copias: CopyEntry[]) => {
    const { terminados, por_hacer } = resumenJunto(copias).avance!;
    return [terminados, por_hacer];
  };
  assert.deepEqual(cuantos([una]), [7, 2]);
  assert.deepEqual(cuantos([una, otra]), [9, 0]);
});

test('la que aquí ya tiene su legajo cerrado lo dice antes que su copia', () => {
  const resumen = {
    avance: { terminados: 4, por_hacer: 1, esperan: 2, por_aprobar: 2 },
    te_espera: { para_decidir: 1, contestar: 1 },
  };
  const { legajo, espera, avance } = fila([copia({ resumen })], {
    cerradas: new Set(['e1:2026']),
  });
  assert.deepEqual([legajo, textos(espera)], ['Legajo cerrado', '1 pregunta por contestar']);
  assert.equal(textos(avance), '4 terminados, 3 no se hicieron');
  // Otra de sus compus estaba apagada, y todavía no lo sabe.
  const cerrada = copia({ compu: 'c2', hora: hace(1), resumen: { legajo: 'cerrado' } });
  assert.equal(textos(fila([copia({ resumen }), cerrada]).espera), '1 pregunta por contestar');
  // Lo que espera en un cambio que se abrió después sí se cuenta.
  const conCambio = copia({ resumen: { ...resumen, legajo: 'cerrado', cambio_abierto: true } });
  const suyo = fila([conCambio], { cerradas: new Set(['e1:2026']) });
  assert.match(textos(suyo.espera), /2 para revisar/);
  assert.deepEqual([suyo.legajo, suyo.cerrado], ['Legajo cerrado, con un cambio abierto', false]);
});

test('una auditoría que llevan varias compus es un renglón, y la copia que no se lee va aparte', () => {
  const { filas } = tabla([
    copia({ hora: hace(90), en_linea: false }),
    copia({ compu: 'c2', persona: 'Luis Soto', hora: hace(2) }),
    copia({ compu: 'c3', persona: 'Eva Paz', error: 'Su llave ya no es la de hoy.' }),
    copia({ empresa: 'e2', resumen: { empresa: 'álamo' } }),
  ]);
  assert.deepEqual(
    filas.map(({ titulo, lleva, alDia, error }) => [titulo, lleva, alDia, error]),
    [
      ['álamo, 2026', 'La lleva la compu de Ana Ruiz', 'Al día hace 3 min', null],
      [
        'Gamma, 2026',
        'La llevan la compu de Luis Soto y la de Ana Ruiz',
        'Al día hace 2 min',
        null,
      ],
      [
        'Gamma, 2026',
        'La lleva la compu de Eva Paz',
        'Al día hace 3 min',
        'Su llave ya no es la de hoy.',
      ],
    ],
  );
});

test('la que lleva otro equipo del mismo cliente y año es otra, y nada de lo que se decide en una va en la otra', () => {
  const empezados = [{ rubro: '500', nombre: 'Bancos', en: ['terminados', 'por_aprobar'] }];
  const resumen = { avance: { papeles: 2, terminados: 1, por_aprobar: 1 }, empezados };
  const una = copia({ resumen });
  const suya = copia({ compu: 'c2', persona: 'Luis Mora', aparte: 'b7', sin_socio: true, resumen });
  const deLuis = copia({ compu: 'c3', persona: 'Eva Luna', aparte: 'b7', resumen: {} });
  const todas = [una, suya, deLuis];
  const aprobado = {
    tipo: 'aprobar',
    objeto: { rubro: '500', papel: 'Bancos' },
    empresa: 'e1',
    ejercicio: '2026',
    compu: 'c2',
    estado: 'por_aplicar',
    decidida: hace(0),
  } as unknown as Decision;
  const socio = { ...aprobado, tipo: 'socio_firma', objeto: { persona: 'p1' } } as Decision;
  const vistas = conLoDecidido(cadaPapelUnaVez(todas), [aprobado]);
  const { filas } = tabla(vistas, { mias: { 'e1:2026': 'v/aqui' as Trabajo } });
  assert.deepEqual(
    filas.map(({ lleva, trabajo, porAprobar }) => [lleva, trabajo, porAprobar]),
    [
      ['La lleva la compu de Ana Ruiz', 'v/aqui', 1],
      ['La llevan la compu de Luis Mora y la de Eva Luna', null, 0],
    ],
  );
  const falta = (decididas: Decision[]) => porMandar(sinFirma(todas), todas, decididas).length;
  assert.deepEqual([falta([]), falta([{ ...socio, compu: 'c1' }]), falta([socio])], [1, 1, 0]);
  assert.deepEqual(
    ['c1', 'c3', 'ya no está'].map(compu =>
      copiasDe(todas, { empresa: 'e1', ejercicio: '2026', compu }).map(cual => cual.compu),
    ),
    [['c1'], ['c2', 'c3'], ['c1']],
  );
  assert.deepEqual(lasDeOtroEquipo(todas, suya), ['c1']);
});

test('se abre la copia donde todavía se decide, aunque la de una compu sin acceso sea más nueva', () => {
  const sinAcceso = copia({ compu: 'c2', hora: hace(1), quitada: '2026-11-06' });
  const { compus, lleva, quitada } = fila([sinAcceso, copia()]);
  assert.equal(lleva, 'La lleva la compu de Ana Ruiz');
  assert.deepEqual([compus.map(({ compu }) => compu), quitada], [['c1', 'c2'], null]);
  assert.equal(fila([sinAcceso]).quitada, 'A su compu se le quitó el acceso el 6 de noviembre');
});

test('las copias que todavía no bajan salen todas, y con su nombre si otra lista ya lo sabe', () => {
  const { resumen: _, ...sinLeer } = copia({ empresa: 'e7', error: 'Se está bajando.' });
  const vistas = [copia(), sinLeer, { ...sinLeer, ejercicio: '2025' }];
  const titulos = (nombres = {}) => tabla(vistas, { nombres }).filas.map(({ titulo }) => titulo);
  assert.deepEqual(titulos({ e7: 'Delta' }), ['Delta, 2026', 'Delta, 2025', 'Gamma, 2026']);
  assert.equal(titulos()[1], 'Otra auditoría del despacho, 2026');
});

test('a cada quien le sale primero lo suyo', () => {
  const avance = { terminados: 5, en_curso: 1, por_aprobar: 2, por_hacer: 3 };
  const deSocio = [
    copia({ resumen: { avance, te_espera: { riesgo_informe: 1, autorizar: 1, avisos: 2 } } }),
  ];
  const demas = '1 cosa pone en riesgo el informe';
  assert.equal(
    textos(fila(deSocio, { decide: true }).chips),
    `2 para revisar, 5 terminados, 1 en curso, 3 por hacer, ${demas}, 1 por autorizar, 2 avisos del calendario`,
  );
  assert.equal(
    textos(fila(deSocio).chips),
    `5 terminados, 1 en curso, 3 por hacer, ${demas}, 2 para revisar, 1 por autorizar, 2 avisos del calendario`,
  );
  // De los dos, uno sólo espera al socio que la firma.
  const semana = { socio: { persona_id: 'p1' }, firma: { n_socio: 1 } };
  const conUna = [copia({ porque: 'encargado', resumen: { avance, semana } })];
  assert.deepEqual(
    ['p1', 'p2'].map(yo => [fila(conUna, { yo }).chips[0]?.texto, fila(conUna, { yo }).porAprobar]),
    [
      ['2 para revisar', 2],
      ['1 para revisar', 1],
    ],
  );
  // A otro socio, que la ve porque las ve todas, no le espera lo que decide quien la firma.
  const deOtro = copia({
    porque: 'todas',
    resumen: { avance, te_espera: { contestar: 1, para_decidir: 4, autorizar: 1, no_termino: 1 } },
  });
  assert.deepEqual(
    [true, false].map(titular => textos(fila([deOtro], { titular }).espera)),
    [
      '2 para revisar, 4 para decidir, 1 por autorizar, 1 pregunta por contestar, 1 no terminó',
      '1 no terminó',
    ],
  );
  // El titular que no es socio las ve todas, y sólo decide en las suyas.
  const deTitular = (porque: 'sin_socio' | 'encargado') =>
    textos(fila([{ ...deOtro, porque }], { titular: true, rol: 'encargado' }).espera);
  assert.deepEqual(
    [deTitular('sin_socio'), deTitular('encargado')],
    ['1 no terminó', '2 para revisar, 1 pregunta por contestar, 1 no terminó'],
  );
  // La que lleva otra encargada de su equipo se decide en la compu de ella.
  const deSuEquipo = (rol: 'encargado' | 'socio') =>
    textos(fila([{ ...deOtro, porque: 'equipo' }], { titular: false, rol }).espera);
  assert.deepEqual(
    [deSuEquipo('encargado'), deSuEquipo('socio')],
    [
      '1 no terminó',
      '2 para revisar, 4 para decidir, 1 por autorizar, 1 pregunta por contestar, 1 no terminó',
    ],
  );
  // Ni al titular, lo que sólo ése autoriza.
  const insistida = copia({ porque: 'todas', resumen: { semana, te_espera: { autorizar: 1 } } });
  assert.deepEqual(
    ['p1', 'p2'].map(yo => fila([insistida], { yo, titular: true }).porAutorizar),
    [1, 0],
  );
  // Quien la firma y la lleva en su compu, lo que dice su panel.
  const delSocio = { del_socio: 2, asi_del_socio: 1, por_platicar: 1 };
  const cuentas = { para_decidir: 9, pendientes: 13, autorizar: 2, ...delSocio };
  const suya = copia({ porque: 'firma', resumen: { semana, te_espera: cuentas } });
  const mias = { [`${suya.empresa}:${suya.ejercicio}`]: '/a' as Trabajo };
  assert.equal(
    textos(fila([suya], { yo: 'p1', mias }).espera),
    '15 pendientes por contestar, 2 por autorizar',
  );
  // La firmaba, y ya no es socio.
  for (const hoy of [{ rol: 'encargado' }, { auxiliar: true, compu: suya.compu }] as const)
    assert.equal(
      textos(fila([suya], { yo: 'p1', ...hoy, mias }).espera),
      '13 pendientes por contestar',
    );
  // Mientras nadie la firme, cualquier socio contesta también los suyos, y nadie autoriza.
  const sinFirma = copia({ resumen: { semana: { socio: {} }, te_espera: cuentas } });
  assert.deepEqual(
    [{ mias }, {}].map(como =>
      textos(fila([sinFirma], { yo: 'p1', rol: 'socio', ...como }).espera),
    ),
    ['15 pendientes por contestar', '9 para decidir'],
  );
  // Si la lleva otra, lo que decide desde su copia.
  assert.deepEqual(
    ['p1', 'p2'].map(yo => textos(fila([suya], { yo }).espera)),
    ['9 para decidir, 1 pendiente por contestar, 2 por autorizar', '8 para decidir'],
  );
  const espera = { pendientes: 2, por_instruir: 1, les_falta: 1 };
  const resumen = { avance: { terminados: 4, esperan: 3 }, te_espera: espera };
  const deEncargado = fila([copia({ porque: 'encargado', resumen })]);
  // Un socio que la lleva en su compu, y no la firma, también los contesta; desde otra, o en su celular, decide como socio.
  const laLleva = [copia({ porque: 'lleva', resumen })];
  assert.equal(textos(fila(laLleva, { rol: 'socio' }).espera), '');
  for (const una of [deEncargado, fila(laLleva, { rol: 'socio', mias })])
    assert.equal(
      textos(una.chips),
      '2 pendientes por contestar, 1 por instruir, 4 terminados, 1 espera, 1 espera información',
    );
  assert.equal(textos(deEncargado.avance), '4 terminados, 3 esperan');
  assert.equal(
    textos(fila([copia({ porque: 'papel', resumen })]).chips),
    '4 terminados, 3 esperan',
  );
  const calidad = { situacion: 'en_revision', revisor: 'p7' } as const;
  const revisada = [copia({ resumen: { avance, te_espera: { calidad, para_decidir: 2 } } })];
  // Sus papeles los aprueba el equipo.
  assert.deepEqual(
    ['p1', 'p7'].map(yo => fila(revisada, { yo }).porAprobar),
    [2, 0],
  );
  assert.deepEqual(
    ['p7', 'p8', null].map(yo => fila(revisada, { yo }).espera.at(-1)?.tono),
    ['azul', 'warn', 'warn'],
  );
  assert.equal(textos(fila(revisada, { yo: 'p7' }).espera), '1 revisión de calidad por terminar');
  // Ya terminada, tampoco le toca lo de su equipo.
  const termino: Decision = {
    id: 'd1',
    tipo: 'calidad_terminar',
    objeto: {},
    empresa: 'e1',
    ejercicio: '2026',
    compu: 'c1',
    estado: 'por_aplicar',
    decidida: hace(1),
  };
  assert.equal(textos(fila(conLoDecidido(revisada, [termino]), { yo: 'p7' }).espera), '');
});

test('qué tan al día está se dice sin redondear de más, y sin nube con su fecha', () => {
  const casos: [string | undefined, boolean, string][] = [
    [undefined, false, 'Sin copia todavía'],
    ['ayer', true, 'La nube no contesta'],
    [hace(-5), false, 'Al día hace un momento'],
    [hace(59 + 40 / 60), false, 'Al día hace 1 h'],
    [hace(23 * 60 + 40), false, 'Al día hace 24 h'],
    [hace(24 * 60), false, 'Al día del 5 de noviembre a la 1:05 p. m.'],
    [hace(60), true, 'Al día del 6 de noviembre a las 12:05 p. m.: la nube no contesta'],
  ];
  for (const [hora, sinRed, dicho] of casos) assert.equal(alDia(hora, AHORA, { sinRed }), dicho);
});

test('una compu que se cierra deja de contar como prendida sin preguntarle a la nube', () => {
  // La nube va dos horas adelante de esta compu: entre ellas no se comparan.
  const enLaNube = { ahora: hace(-120) };
  const vistas = [copia({ visto: hace(-117) })];
  const alMinuto = (minuto: number) =>
    fila(vistas, { traida: AHORA - minuto * MINUTO }, enLaNube).enLinea;
  assert.deepEqual([0, 4, 5].map(alMinuto), [true, true, false]);
  assert.equal(fila(vistas, {}, { sin_red: true }).enLinea, null);
});

test('lo que sigue, lo que se borra y lo que se abre aquí', () => {
  const fechas = [
    { titulo: 'Visita', fecha: '2026-11-01', estado: 'en_curso' },
    { titulo: 'La visita final', fecha: '2026-11-02', estado: 'falta' },
    { titulo: 'Cerrar el legajo', fecha: '2026-11-03', estado: 'estimado' },
    { titulo: 'Informe', fecha: '2026-11-05' },
  ];
  const una = fila(
    [
      copia({
        se_borra: '2026-12-01',
        sin_socio: true,
        resumen: {
          empresa: 'Gamma',
          fechas,
          legajo: 'cerrado',
          equipo: { iguales: 1, en_duda: 2, esperan_equipo: 3 },
        },
      }),
      copia({ compu: 'c2', hora: hace(9) }),
    ],
    {
      mias: { 'e1:2026': '/a/gamma' as Trabajo },
      nombres: { e1: 'Gamma del Norte' },
      compu: 'c2',
    },
  );
  assert.equal(una.titulo, 'Gamma del Norte, 2026', 'como se llama hoy en esta compu');
  assert.equal(una.proxima, 'Informe · 5 de noviembre, hace un día');
  assert.equal(una.proximaVencida, true);
  assert.match(una.seBorra!, /el 1 de diciembre: su legajo ya se cerró/);
  assert.deepEqual([una.trabajo, una.faltaFirma], ['/a/gamma', null], 'cerrada, ya se firmó');
  const sola = fila([copia({ se_borra: '2026-12-01', quitada: '2026-09-01', sin_socio: true })]);
  assert.match(sola.seBorra!, /hay que seguirla en otra compu\.$/);
  assert.equal(sola.faltaFirma, 'Falta quién la firma');
  assert.equal(una.lleva, 'La llevan la compu de Ana Ruiz y esta compu');
  assert.equal(textos(una.equipo), '1 igual, 3 sin comparar');
  assert.deepEqual(
    una.compus.map(({ estaCompu }) => estaCompu),
    [false, true],
  );
});

test('la de esta compu cuenta también lo que sólo se contesta en su chat', () => {
  const suya = copia({ resumen: { te_espera: { contestar: 1, contestar_ahi: 1 } } });
  const espera = (quien: QuienMiraLaTabla) => textos(fila([suya], quien).espera);
  assert.equal(espera({}), '1 pregunta por contestar');
  const mias = { 'e1:2026': '/a/gamma' as Trabajo };
  assert.equal(espera({ mias }), '2 preguntas por contestar');
  // De la que lleva otra compu, las que aquí salen en “De tu equipo”.
  const deOtra = copia({
    compu: 'otra',
    resumen: { te_espera: { contestar: 3, contestar_ahi: 3, contestar_en_equipo: 1 } },
  });
  const juntas = (quien: QuienMiraLaTabla) => textos(fila([suya, deOtra], quien).espera);
  assert.equal(juntas({}), '4 preguntas por contestar');
  assert.equal(juntas({ mias, compu: suya.compu }), '6 preguntas por contestar');
  // Quien hace papeles no aprueba ni contesta por las demás: en “De tu equipo” sólo lo lee.
  deOtra.resumen!.avance = { por_aprobar: 2 };
  deOtra.resumen!.te_espera!.por_instruir = 1;
  deOtra.porque = 'lleva';
  assert.equal(juntas({ mias, compu: suya.compu, auxiliar: true }), '2 preguntas por contestar');
  const conPasadas = { mias, compu: suya.compu, auxiliar: true, lePasaron: () => 1 };
  assert.equal(juntas(conPasadas), '3 preguntas por contestar', 'y la que le pasaron');
  const sinLaSuya = fila([deOtra], { mias, compu: suya.compu, auxiliar: true });
  assert.equal(textos(sinLaSuya.espera), '', 'su copia todavía no llega a la nube');
  // O la que no está en la nube es la de la otra.
  const conPendientes = copia({ porque: 'lleva', resumen: { te_espera: { pendientes: 2 } } });
  const quien = { mias, compu: suya.compu, auxiliar: true, laLlevanVarios: () => true };
  assert.equal(textos(fila([conPendientes], quien).espera), '');
  // Si sólo queda su compu anterior, sin acceso, la lleva sola y le toca todo lo suyo.
  const anterior = copia({ compu: 'otra', quitada: '2026-09-01' });
  suya.resumen!.avance = { por_aprobar: 2 };
  const sola = fila([suya, anterior], { mias, compu: suya.compu, auxiliar: true });
  assert.equal(textos(sola.espera), '2 para revisar, 2 preguntas por contestar');
});

test('si se usa una plantilla corregida le espera a la compu que cambió la suya, y no a las demás', () => {
  const mias = { 'e1:2026': '/a/gamma' as Trabajo };
  const te_espera = { para_decidir: 2, pendientes: 2, de_plantilla: 1 };
  const [una, otra] = ['c1', 'c2'].map(compu =>
    copia({ compu, porque: 'lleva', resumen: { te_espera } }),
  );
  const espera = (quien: QuienMiraLaTabla) =>
    textos(fila([una!, otra!], { mias, compu: 'c1', ...quien }).espera);
  assert.equal(espera({}), '3 pendientes por contestar');
  assert.equal(espera({ auxiliar: true }), '1 pendiente por contestar');
});

test('cuando no hay tabla, una frase dice por qué y qué hacer', () => {
  const nada = { vistas: [] };
  const casos: [CopyListing | null, QuienMiraLaTabla, string, RegExp][] = [
    [{ sin_acceso: true, error: 'Se quitó tu acceso.' }, {}, 'no_puede', /^Se quitó tu acceso\.$/],
    [null, {}, 'error', /^No se pudieron traer las copias\.$/],
    [{ error: 'Falta Linux', sinLinux: true }, {}, 'error', /copias: falta Linux$/],
    [
      { ...nada, sin_red: true, certificados: true },
      { copiaApagada: true },
      'error',
      /certificado/,
    ],
    [{ ...nada, sin_red: true }, {}, 'error', /la nube no contesta/],
    [{ ...nada, sin_red: true }, { copiaApagada: true }, 'apagada', /Pídele al titular/],
    [{ copia: false, ...nada }, { prende: true }, 'apagada', /Préndela en Tu cuenta/],
    [{ no_puede: true, ...nada }, {}, 'no_puede', /papel de encargado/],
    [{ sin_servicio: true, ...nada }, {}, 'sin_servicio', /ponerla al día/],
  ];
  for (const [r, quien, estado, frase] of casos) {
    const { nota, ...dicha } = paraTabla(r, AHORA, quien);
    assert.deepEqual([dicha.estado, dicha.filas, dicha.sin], [estado, [], []]);
    assert.match(nota ?? '', frase);
  }
  const bajadas = tabla([copia()], {}, { sin_red: true, error: 'no contesta' });
  assert.match(bajadas.nota!, /esto es lo que se bajó antes/);
  assert.match(bajadas.filas[0]!.alDia, /: la nube no contesta$/);
});

test('quien ve sólo las suyas sabe por qué ve cada una', () => {
  const suyas = tabla(
    [copia({ porque: 'papel' }), copia({ compu: 'c2', porque: 'firma', sin_socio: true })],
    {},
    { todas: false },
  );
  assert.deepEqual(
    [suyas.titulo, suyas.resumen, suyas.filas[0]?.porQue, suyas.filas[0]?.faltaFirma],
    ['Tus auditorías', '1 auditoría', 'La firmas', null],
  );
  const ninguna = tabla([], {}, { todas: false });
  assert.equal(ninguna.nota, null);
  assert.match(ninguna.vacia!, /^Todavía no tienes ninguna/);
  const nombres = { e9: 'Delta' };
  const { sin, nota } = tabla(
    [],
    { nombres },
    {
      todas: false,
      sin_copia: [{ empresa: 'e9', ejercicio: '2026', persona: 'Eva', version_app: '0.0.3' }],
    },
  );
  assert.match(nota!, /^Ves sólo las tuyas/);
  assert.deepEqual([sin[0]?.titulo, sin[0]?.lleva], ['Delta, 2026', 'La lleva la compu de Eva']);
  assert.match(sin[0]!.nota, /versión de antes/);
});

test('lo que entiende una compu lo dice su versión; de la que no se sabe, se supone que sí', () => {
  const versiones = ['0.0.3', '0.0.4', '0.0.12', '0.0.13', '0.1.0', 'beta', undefined];
  assert.deepEqual(
    versiones.map(v =>
      [versionMenor(v), entiendePlatica(v), entiendeSocio(v)].map(Number).join(''),
    ),
    ['100', '010', '010', '011', '011', '011', '011'],
  );
});

test('quién firma una que lleva otra compu ya no se pregunta si va en camino', () => {
  const otras = sinFirma([
    copia({ sin_socio: true, compu: 'c0', quitada: '2026-11-03' }),
    copia({ sin_socio: true, hora: hace(90), resumen: { empresa: 'Su nombre de antes' } }),
    copia({ sin_socio: true, compu: 'c2' }),
    copia({ sin_socio: true, empresa: 'e2' }),
    copia({ sin_socio: true, empresa: 'e3' }),
  ]);
  assert.equal(otras[0]?.copia.compu, 'c1', 'la que todavía lo puede poner');
  assert.equal(otras[0]?.titulo, 'Gamma, 2026', 'con el nombre de hoy');
  assert.equal(sinFirma([copia({ sin_socio: true })], {}, { sinRed: true })[0]?.enLinea, null);
  const yaCerrada = copia({ sin_socio: true, resumen: { legajo: 'cerrado' } });
  assert.deepEqual(sinFirma([yaCerrada]), []);
  // Lo que se corrige con un cambio abierto también puede llevar su firma.
  const conCambio = copia({ ...yaCerrada, resumen: { legajo: 'cerrado', cambio_abierto: true } });
  assert.equal(sinFirma([conCambio]).length, 1);
  // Su copia ya dice a quién se puso, y la nube todavía no lo sabe.
  const puesta = copia({ sin_socio: true, resumen: { socio: 'Ana', socio_id: 'p1' } });
  const faltan = (sigue: string) =>
    sinFirma([puesta], {}, { sigueSiendoSocio: id => id === sigue });
  assert.deepEqual([faltan('p1').length, faltan('p2')[0]?.firmaba], [0, 'Ana']);
  const mia = (empresa: string, estado: string, persona = 'p1') => {
    const objeto = { persona, nombre: 'Ana' };
    return {
      empresa,
      ejercicio: '2026',
      tipo: 'socio_firma',
      objeto,
      estado,
    } as unknown as Decision;
  };
  // A quien se escogió para la e3 se le quitó el acceso.
  const mias = [mia('e1', 'por_aplicar'), mia('e2', 'no_aplicada'), mia('e3', 'aplicada', 'p2')];
  const quedan = porMandar(otras, [], mias, id => id !== 'p2');
  assert.deepEqual([otras.length, quedan.map(({ clave }) => clave)], [3, ['e2:2026', 'e3:2026']]);
  // Su renglón dice lo mismo que al abrirla, en todas las compus que la llevan.
  const [e1, e2] = [copia({ sin_socio: true }), copia({ sin_socio: true, empresa: 'e2' })];
  const falta = (copias: CopyEntry[], decididas: Decision[] = []) =>
    fila(conQuienFirma(copias, decididas, id => id === 'p1')).faltaFirma;
  assert.deepEqual(
    [falta([e1, copia({ sin_socio: true, compu: 'c2' })], mias), falta([e2], mias)],
    [null, 'Falta quién la firma'],
  );
  assert.equal(falta([e1, { ...puesta, compu: 'c2' }]), null);
  assert.deepEqual([falta([yaCerrada]), falta([conCambio])], [null, 'Falta quién la firma']);
  // Lo que decía la que perdió su acceso no le llegó a la que sigue: ahí nadie la firma.
  const conLaQuitada = [e1, { ...puesta, compu: 'c2', quitada: '2026-11-03' }];
  assert.equal(falta(conLaQuitada), 'Falta quién la firma');
  assert.equal(sinFirma(conLaQuitada, {}, { sigueSiendoSocio: () => true }).length, 1);
});
