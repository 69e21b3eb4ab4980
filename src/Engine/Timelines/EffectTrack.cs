namespace Engine;

/// <summary>
/// Plays the particle systems on its object and below, restarting them at the start of each range; at its end they stop emitting. It steps
/// them by the timeline's time and seeds them, so that users who join late see the same particles.
/// </summary>
internal sealed class EffectTrack(TrackHeader header, TimeRange[] ranges) : TimelineTrack(header)
{
    internal override double End => ranges.Select(range => range.Last).DefaultIfEmpty().Max();

    internal override TrackOutput? OutputOn(SceneObject target, SceneObject player)
    {
        ParticleSystem[] systems = [.. target.GetAllBelow<ParticleSystem>(inactiveToo: true)];
        return systems.Length > 0 || Need<ParticleSystem>(target) != null ? new Output(ranges, systems, ((NameHash)Name).Value) : null;
    }

    private sealed class Output(TimeRange[] ranges, ParticleSystem[] systems, int seed) : TrackOutput
    {
        /// <summary>The time up to which this track has stepped the systems; null while they run by themselves.</summary>
        private double? _time;

        public override void Show(double time)
        {
            for (var i = 0; i < systems.Length; i++)
                if (systems[i] != null)
                    // Every range of every system gets a seed of its own.
                    Advance(systems[i], seed + i * ranges.Length, _time <= time ? _time.Value : null, time);
            _time = time;
        }

        public override void Release() => Release(clear: false);

        public override void Revert() => Release(clear: true);

        private void Release(bool clear)
        {
            if (_time is null)
                return;
            _time = null;
            foreach (var system in systems)
            {
                system.Stop(clear, children: false);
                system.IsDrivenByTimeline = false;
            }
        }

        /// <param name="from">Null plays everything from the beginning.</param>
        private void Advance(ParticleSystem system, int firstSeed, double? from, double to)
        {
            system.IsDrivenByTimeline = true;
            if (from is null)
                system.Stop(clear: true, children: false);
            var done = from ?? double.NegativeInfinity;
            var now = from ?? 0;
            for (var i = 0; i < ranges.Length; i++)
            {
                if (StepTo(ranges[i].Start))
                {
                    system.Seed = firstSeed + i;
                    system.Play(children: false);
                }
                if (i + 1 == ranges.Length || ranges[i].End < ranges[i + 1].Start)
                    StepTo(ranges[i].End);
            }
            system.Step((float)(to - now));

            // Ends emission at an edge of a range, if this step crosses it.
            bool StepTo(double edge)
            {
                if (edge <= done || edge > to)
                    return false;
                system.Step((float)(edge - now));
                system.Stop(children: false);
                now = edge;
                return true;
            }
        }
    }
}
