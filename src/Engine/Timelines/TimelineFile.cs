/*
 * Turns the XML of a cut scene into a Timeline. Read splits the children of the root into tracks,
 * destinations and other markers, and takes the length from them if the file gives none. ReadTrack
 * chooses the class by the element's name and has ReadClip, ReadShot or ReadRange read the items,
 * whose times all come from RangeOf. Destinations have to be read before the other markers, since
 * a jump holds the marker it leads to. Faults are thrown, so a caller gets a whole timeline or
 * none.
 */
using System.Xml.Linq;

namespace Engine;

/// <summary>Reads a timeline from XML; docs/timelines.md shows one.</summary>
internal static class TimelineFile
{
    public static Timeline Read(XElement file, string path)
    {
        file.Allow("length", "loop", "ClipTrack", "ActiveTrack", "CameraTrack", "EffectTrack", "Sound", "Jump", "Destination", "Call");
        TimelineTrack[] tracks = [.. file.Elements().Where(IsTrack).Select(track => ReadTrack(track, path))];
        // Made into an array once, so that jumps refer to the same objects that end up in the
        // marker list.
        var destinations = file.Elements("Destination").Select(ReadDestination).ToArray();
        // A jump comes after the other markers at its time, or they would never fire.
        TimelineMarker[] markers =
        [
            .. file.Elements()
                .Where(element => !IsTrack(element) && element.Name != "Destination")
                .Select(marker => ReadMarker(marker, destinations) with { Once = marker.Read("once", false) })
                .Concat(destinations)
                .OrderBy(marker => (marker.Time, marker is JumpMarker)),
        ];
        // Without a 'length' the latest end counts: tracks ending at 4 s and 6 s and a marker at 7
        // s give 7. An empty file gives 0, which the next check rejects.
        var length = file.Read("length", tracks.Select(track => track.End).Concat(markers.Select(marker => marker.Time)).DefaultIfEmpty().Max());
        // Written as a negation so that NaN fails too.
        if (!(length > 0))
            throw file.Fault("A timeline needs a length.");
        // The markers are sorted by time, so checking the last is enough.
        if (markers is [.., var last] && last.Time > length)
            throw file.Fault($"The marker '{last.Name}' at {last.Time} s lies behind the end.");
        return new Timeline(tracks, markers, length, file.Read("loop", false)) { Name = ClipFile.NameOf(path) };
    }

    private static bool IsTrack(XElement element) => element.Name.LocalName.EndsWith("Track", StringComparison.Ordinal);

    private static TimelineTrack ReadTrack(XElement track, string path)
    {
        var kind = track.Name.LocalName;
        track.Allow(
            "name",
            "object",
            "muted",
            kind switch
            {
                "ClipTrack" => "Clip",
                "CameraTrack" => "Shot",
                _ => "Range",
            }
        );
        var target = track.Attribute("object")?.Value;
        // The name falls back to the object's, then to the element's, such as "ActiveTrack".
        // EffectTrack seeds its particles from its name, so a new name can change how they look.
        var header = new TrackHeader(track.Read("name", target ?? kind), target, track.Read("muted", false), new SourceLocation(path, track.Line()));
        // The tracks count on this order: clips and shots are searched from the back for the
        // latest, and effects step through their ranges forwards. The sort is stable, so items
        // with equal starts keep the order of the file.
        var items = track.Elements().OrderBy(StartOf);
        return kind switch
        {
            "ClipTrack" => new ClipTrack(header, [.. items.Select(clip => ReadClip(clip, path))]),
            "CameraTrack" => new CameraTrack(header, [.. items.Select(shot => ReadShot(shot, path))]),
            "ActiveTrack" => new ActiveTrack(header, [.. items.Select(ReadRange)]),
            _ => new EffectTrack(header, [.. items.Select(ReadRange)]),
        };
    }

    /// <summary>Events may come after the last key, so a clip with events lasts as long as its range.</summary>
    private static AnimationClip ReadOwnClip(XElement element, string path) =>
        new(
            "",
            ClipFile.TracksIn(element, path),
            element.Elements("Event").Any() ? element.Number("length", 0) : 0,
            events: element.Elements("Event").Select(ClipFile.ReadEvent)
        );

    private static TimelineClip ReadClip(XElement element, string path)
    {
        element.Allow("at", "length", "clip", "speed", "blend", "loop", "Track", "Event");
        // Equal means both or neither: child elements beside a 'clip' attribute, or a Clip with no
        // content at all.
        if (element.HasElements == (element.Attribute("clip") != null))
            throw element.Fault("A Clip has either a 'clip' or tracks of its own.");
        var clip = element.HasElements ? ReadOwnClip(element, path) : element.Asset<AnimationClip>(element.Require("clip"));
        // The clip may be a loaded asset, so a different 'loop' goes into a new clip instead of
        // changing that one.
        if (element.Read("loop", clip.Loop) != clip.Loop)
            clip = new AnimationClip(clip.Name, clip.Tracks, clip.Length, clip.FrameRate, clip.Events) { Loop = !clip.Loop };
        var speed = element.Number("speed", 1);
        if (speed <= 0)
            throw element.Fault("A clip's speed is above 0.");
        // This length only applies without a 'length' attribute: 3 s of animation at speed 2 take
        // 1.5 s, while a looping clip goes on without end.
        var range = RangeOf(element, clip.Loop ? double.PositiveInfinity : clip.Length / speed);
        return new TimelineClip(clip, range, speed, element.Number("blend", 0));
    }

    private static CameraShot ReadShot(XElement shot, string path)
    {
        shot.Allow("at", "length", "camera", "blend", "ease");
        return new(shot.Require("camera"), RangeOf(shot), shot.Number("blend", 0), shot.Read("ease", Ease.InOutSine), new(path, shot.Line()));
    }

    private static TimeRange ReadRange(XElement range)
    {
        range.Allow("at", "length");
        return RangeOf(range);
    }

    private static DestinationMarker ReadDestination(XElement marker)
    {
        marker.Allow("at", "name", "active");
        return new DestinationMarker(marker.Require("name"), StartOf(marker), marker.Read("active", true));
    }

    private static TimelineMarker ReadMarker(XElement marker, DestinationMarker[] destinations)
    {
        switch (marker.Name.LocalName)
        {
            case "Sound":
                marker.Allow("at", "once", "name", "clips");
                var clips = marker.Require("clips").Split(' ', StringSplitOptions.RemoveEmptyEntries);
                return new AudioMarker(marker.Read("name", ""), StartOf(marker), [.. clips.Select(marker.Asset<AudioClip>)]);
            case "Call":
                marker.Allow("at", "once", "call", "value");
                return new CallMarker(marker.Require("call"), StartOf(marker), marker.Read("value", ""));
            default:
                marker.Allow("at", "once", "name", "to");
                var to = marker.Require("to");
                // If destinations share a name, the first in the file is taken.
                var destination = Array.Find(destinations, known => known.Name == to) ?? throw marker.Fault($"There is no destination '{to}'.");
                // Such a jump would leave the time where it is. An inactive destination passes
                // this check even at the same time.
                if (destination.Active && destination.Time == StartOf(marker))
                    throw marker.Fault("A jump cannot lead to its own time.");
                return new JumpMarker(marker.Read("name", ""), StartOf(marker), destination);
        }
    }

    private static double StartOf(XElement element) => Seconds(element, "at", 0);

    /// <summary>
    /// Open-ended unless the element or the caller gives a length, which lets a camera shot hold
    /// until the next one begins.
    /// </summary>
    private static TimeRange RangeOf(XElement element, double length = double.PositiveInfinity) =>
        new(StartOf(element), StartOf(element) + Seconds(element, "length", length));

    /// <summary>
    /// The pattern turns away NaN as well as negative numbers, and lets infinity through for open
    /// ranges. The fallback is checked in the same way.
    /// </summary>
    private static double Seconds(XElement element, string attribute, double fallback) =>
        element.Read(attribute, fallback) is >= 0 and var seconds ? seconds : throw element.Fault($"'{attribute}' is 0 or more.");
}
