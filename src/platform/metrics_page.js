// Measures how long the game takes to answer, from the finger's touch to the picture. The game evaluates
// this text in its page when the address asks for it, and tells it what happens. What was measured stands
// as JSON in the document's data field phase6Metrics. All times are milliseconds.
window.__phase6Metrics || (() => {
  const MOST_ROWS = 600;
  const MOST_EVENTS = 4000;
  const LATEST_ANSWER = 1000;  // a command that begins later was not what the finger asked for
  const KINDS = {save: 'saves', load: 'loads', session_update: 'session_updates'};
  const TIMING_NOTES = {
    feedback_ms: 'First animation frame after the game drew one. No proof that the browser painted it.',
    post_command_two_raf_ms: 'Two animation frames after the command ended. It observes drawing only.',
    ui_input_unblocked_ms: 'When the game let go of its guard against further presses. No press was tried.',
    service_totals: 'All events since the start, dropped ones too. They may nest: add none to a command.',
  };

  const now = () => performance.now();
  const since = (row) => now() - row.input;

  const metrics = window.__phase6Metrics = {
    schema_version: 2,
    rows: [],
    service_events: [],
    service_totals: {},
    current: null,
    serial: 0,
    service_serial: 0,
    dropped_rows: 0,
    dropped_service_events: 0,

    environment: () => ({
      userAgent: navigator.userAgent,
      hardwareConcurrency: navigator.hardwareConcurrency,
      viewport: {width: innerWidth, height: innerHeight},
      devicePixelRatio,
      origin: location.origin,
      visibility: document.visibilityState,
      hasFocus: document.hasFocus(),
    }),
    snapshot: () => ({
      schema_version: metrics.schema_version,
      environment: metrics.environment(),
      timing_notes: TIMING_NOTES,
      rows: metrics.rows,
      service_events: metrics.service_events,
      service_totals: metrics.service_totals,
      dropped_rows: metrics.dropped_rows,
      dropped_service_events: metrics.dropped_service_events,
    }),
    export: () => JSON.stringify(metrics.snapshot()),
    publish: () => document.documentElement.dataset.phase6Metrics = metrics.export(),

    // Opens the row of a touch, unless a command is still at work.
    begin() {
      if (metrics.current?.active) return;
      metrics.current = {
        id: ++metrics.serial,
        input: now(),
        label: 'view_or_drag',
        saves: [],
        loads: [],
        session_updates: [],
        visibility: document.visibilityState,
        has_focus: document.hasFocus(),
      };
      metrics.rows.push(metrics.current);
      if (metrics.rows.length > MOST_ROWS) {
        metrics.rows.shift();
        ++metrics.dropped_rows;
      }
    },

    mark(key, detail) {
      if (key in KINDS) return served(key, detail);
      if (key === 'command') {
        const row = metrics.current;
        if (!row || row.done || since(row) > LATEST_ANSWER) {
          metrics.begin();
          metrics.current.automatic = true;
        }
      }
      const row = metrics.current;
      if (!row) return;
      if (key === 'command') {
        Object.assign(row, {label: detail, active: true, command_start_ms: since(row)});
      } else if (key === 'command_end') {
        Object.assign(row, {command_end_ms: since(row), active: false, done: true});
      } else if (key === 'ui_input_unblocked') {
        row.ui_input_unblocked_ms = since(row);
      } else if (key === 'command_profile') {
        row.command_profile = detail;
      } else if (key === 'context') {
        Object.assign(row, detail);
      }
    },

    // The game has drawn a frame.
    frame() {
      const row = metrics.current;
      if (!row) return;
      if (!('feedback_ms' in row) && !row.feedback_scheduled) {
        row.feedback_scheduled = true;
        requestAnimationFrame(() => finish(row, 'feedback_ms'));
      }
      const over = row.done || row.released && !row.active;
      if (over && !('post_command_two_raf_ms' in row) && !row.final_scheduled) {
        row.final_scheduled = true;
        requestAnimationFrame(() => requestAnimationFrame(() => {
          if (row.active) row.final_scheduled = false;
          else finish(row, 'post_command_two_raf_ms');
        }));
      }
    },
  };

  function finish(row, measurement) {
    row[measurement] = since(row);
    metrics.publish();
  }

  // The game has saved or loaded something.
  function served(kind, detail) {
    const row = metrics.current?.active ? metrics.current : null;
    metrics.service_events.push(
        {id: ++metrics.service_serial, row_id: row ? row.id : null, kind, at_ms: now(), detail});
    if (metrics.service_events.length > MOST_EVENTS) {
      metrics.service_events.shift();
      ++metrics.dropped_service_events;
    }
    const ms = Number.isFinite(detail?.ms) ? detail.ms : 0;
    const totals = metrics.service_totals[kind] ??= {count: 0, total_ms: 0, max_ms: 0, failures: 0};
    ++totals.count;
    totals.total_ms += ms;
    totals.max_ms = Math.max(totals.max_ms, ms);
    if (detail?.ok === false) ++totals.failures;
    if (!row) return;
    row[KINDS[kind]].push(detail);
    if (kind === 'save' && detail?.ok === true) row.persistence_confirmed_ms = since(row);
  }

  document.addEventListener('pointerdown', () => metrics.begin(), true);
  document.addEventListener('pointerup', () => {
    if (metrics.current) metrics.current.released = true;
  }, true);
  metrics.publish();
})();
