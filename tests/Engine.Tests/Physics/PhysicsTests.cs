/*
 * Checks the physics engine from outside: scenes of colliders and bodies are built, simulated time
 * is run, and positions, velocities, contacts and cast results are compared with numbers worked
 * out by hand. A test first starts a TestApp, because the scene, App.Time and App.Physics are
 * reached through static members, and disposes it at the end. Box builds most of the scenery and
 * Quad the one-sided meshes. Listener, added to an object, records the contacts reported to it and
 * can react to them while the simulation is still running.
 */
namespace Engine.Tests;

public class PhysicsTests
{
    /// <summary>
    /// The drag solves v = (v + g * step) * (1 - drag * step) for a steady v of -1.5, so gravity
    /// counts before drag within a step. With a step of 0.02, for example, drag is 9.81 / 1.6962 =
    /// 5.78, and 1.6962 * (1 - 0.1157) gives 1.5 again. The distance fallen in the last second
    /// shows that the position follows the same speed.
    /// </summary>
    [Fact]
    public void Drag_limits_the_speed_of_a_fall_as_the_formula_says()
    {
        using var app = TestApp.Start();
        var body = new SceneObject("gift").Add<RigidBody>();
        var step = App.Time.FixedStep;
        body.Drag = MathF.Abs(-9.81f / (-1.5f + -9.81f * step)); // chosen for 1.5 m a second
        app.Seconds(5);
        Assert.Equal(-1.5f, body.Velocity.Y, 0.001f);
        var height = body.Owner.Position.Y;
        app.Seconds(1);
        Assert.Equal(-1.5f, body.Owner.Position.Y - height, 0.01f);
    }

    [Fact]
    public void Contacts_are_reported_to_both_objects_until_one_is_gone()
    {
        using var app = TestApp.Start();
        var floor = Box("floor", new Vector3(0, -0.5f, 0), new Vector3(10, 1, 10));
        var ball = new SceneObject("ball") { Position = new Vector3(0, 1, 0) };
        // The scale of 2 makes the radius 0.5 and the local offset puts the centre 0.5 above the
        // ball's origin, so the sphere's lowest point is that origin. At rest on the floor's top
        // at 0, the ball is therefore at height 0.
        var part = new SceneObject("part", ball) { LocalPosition = new Vector3(0, 0.5f, 0), LocalScale = new Vector3(2) };
        part.Add<SphereCollider>().Radius = 0.25f;
        ball.Add<RigidBody>();
        var below = floor.Owner.Add<Listener>();
        var above = ball.Add<Listener>();

        app.Seconds(2);
        Assert.Equal(0, ball.Position.Y, 0.01f);
        Assert.Equal(ContactPhase.Began, above.Contacts[0].Phase);
        Assert.All(above.Contacts.Skip(1), contact => Assert.Equal(ContactPhase.Lasts, contact.Phase));
        // Each side gets the normal that points towards itself: up for the ball, down for the
        // floor. Own is the child that carries the collider, although the listener sits on the
        // parent with the body.
        Assert.Equal((1, -1), (MathF.Round(above.Contacts[0].Normal.Y, 2), MathF.Round(below.Contacts[0].Normal.Y, 2)));
        Assert.Equal((part, floor.Owner), (above.Contacts[0].Own.Owner, above.Contacts[0].Other.Owner));

        part.Position += Vector3.UnitY; // moved inside the body by code: the body sinks until it touches again
        app.Seconds(1);
        Assert.Equal(-1, ball.Position.Y, 0.02f);

        // Without its floor the ball falls about 1.2 more in half a second, from -1 to below -2.
        // The list is cleared first, so a contact still reported for the disabled collider would
        // show up in it.
        floor.Enabled = false;
        above.Contacts.Clear();
        app.Seconds(0.5f);
        Assert.True(ball.Position.Y < -1.5f);
        Assert.Empty(above.Contacts);
    }

    /// <summary>
    /// The disc reaches 0.1 above its centre. Turning it about its own axis must leave that height
    /// alone, while tipping it over must take it away from under the ray.
    /// </summary>
    [Fact]
    public void A_round_floor_may_spin_and_is_felt_where_it_stands_after_tipping_over()
    {
        using var app = TestApp.Start();
        var floor = new SceneObject("floor") { LocalScale = new Vector3(4, 0.1f, 4) };
        floor.Add<MeshCollider>().Mesh = Mesh.Primitive(MeshShape.Cylinder);
        new SceneObject("ball") { Position = new Vector3(50, 0, 0) }.Add<RigidBody>(); // without one, nothing is noticed in steps
        Assert.Equal(0.1f, HeightAt(1.5f), 0.001f);
        floor.Angles = new Vector3(0, 40, 0);
        app.Seconds(0.1f);
        Assert.Equal(0.1f, HeightAt(1.5f), 0.001f);
        // The disc now stands on its edge and is only 0.2 thick along its axis, so a ray straight
        // down at x = 1.5 passes beside it. HeightAt turns a miss into negative infinity, which
        // can't be mistaken for a height.
        floor.Angles = new Vector3(0, 40, 90);
        app.Seconds(0.1f);
        Assert.Equal(float.NegativeInfinity, HeightAt(1.5f));

        static float HeightAt(float x) =>
            App.Physics.Cast(new Ray(new Vector3(x, 5, 0), -Vector3.UnitY), out var hit, 10) ? hit.Point.Y : float.NegativeInfinity;
    }

    [Fact]
    public void A_trigger_reports_bodies_without_stopping_them_and_layers_can_ignore_each_other()
    {
        // The layers are numbered by their place in this list: Ghost is 1 and Gift is 2, the
        // numbers that Falling receives below.
        using var app = TestApp.Start(new AppOptions { Layers = ["Default", "Ghost", "Gift"] });
        var area = Box("area", Vector3.Zero, Vector3.One);
        area.Trigger = true;
        area.ExcludedLayers = App.Layers.MaskOf("Ghost");
        var listener = area.Owner.Add<Listener>();
        var floor = Box("floor", new Vector3(0, -2, 0), new Vector3(10, 1, 10));
        // Exclusion by one of the two colliders is enough: the falling boxes exclude nothing
        // themselves. Gift and ghost drop through, while plain comes to rest near -1.45, on the
        // floor's top at -1.5.
        floor.ExcludedLayers = App.Layers.MaskOf("Gift", "Ghost");
        var gift = Falling("gift", 2);
        var ghost = Falling("ghost", 1);
        var plain = Falling("plain", 0);

        app.Seconds(3);
        Assert.Equal((true, true, false), (gift.Position.Y < -5, ghost.Position.Y < -5, plain.Position.Y < -2));
        Assert.Equal(
            ["gift", "plain"],
            listener.Contacts.Where(contact => contact.Phase == ContactPhase.Began).Select(contact => contact.Other.Name)
        );
        Assert.Equal(
            ["gift", "plain"],
            listener.Contacts.Where(contact => contact.Phase == ContactPhase.Ended).Select(contact => contact.Other.Name)
        );

        static SceneObject Falling(string name, int layer)
        {
            // The layer also gives the place in the row, x = -0.2, 0 or 0.2. Boxes 0.1 wide then
            // fall side by side without touching, and all three pass through the area.
            var body = Box(name, new Vector3(layer * 0.2f - 0.2f, 2, 0), new Vector3(0.1f)).Owner;
            body.Layer = layer;
            body.Add<RigidBody>();
            return body;
        }
    }

    [Fact]
    public void Objects_moved_by_code_push_others_and_a_position_set_by_code_is_kept()
    {
        using var app = TestApp.Start();
        Box("floor", new Vector3(0, -0.5f, 0), new Vector3(20, 1, 20));
        var pusher = Box("pusher", new Vector3(-2, 0.5f, 0), Vector3.One).Owner;
        pusher.Add<RigidBody>().Kinematic = true;
        var crate = Box("crate", new Vector3(0, 0.5f, 0), Vector3.One).Owner;
        var body = crate.Add<RigidBody>();
        for (var i = 0; i < 60; i++)
        {
            // Sixty moves of 0.05 take the pusher from -2 to 1. Its front face ends at 1.5, so a
            // crate of half-width 0.5 can't be left behind 2, apart from a small overlap.
            pusher.Position += new Vector3(0.05f, 0, 0);
            app.Frames();
        }

        Assert.InRange(crate.Position.X, 1.95f, 3);
        // The new position has to win over the one that the simulation holds for the crate. With
        // the velocity cleared, a single call of Frames may lower it by no more than 0.02.
        crate.Position = new Vector3(5, 3, 0);
        body.Velocity = Vector3.Zero;
        app.Frames();
        Assert.Equal(5, crate.Position.X, 0.01f);
        Assert.InRange(crate.Position.Y, 2.98f, 3);
    }

    /// <summary>
    /// The box is 0.4 wide and 2 high, so its centre of mass leaves the base at a tilt of about 11
    /// degrees (0.2 / 1), and 25 degrees must bring it down. If the mass were taken to lie at the
    /// origin, in the middle of the base, it would not topple like this. Lying on its side, its
    /// centre is 0.2 above the floor.
    /// </summary>
    [Fact]
    public void A_tall_box_that_stands_on_its_origin_still_topples()
    {
        using var app = TestApp.Start();
        Box("floor", new Vector3(0, -0.5f, 0), new Vector3(20, 1, 20));
        var lamp = Box("lamp", Vector3.Zero, new Vector3(0.4f, 2, 0.4f));
        lamp.Center = Vector3.UnitY;
        lamp.Owner.LocalAngles = new Vector3(0, 0, 25);
        lamp.Owner.Add<RigidBody>();
        app.Seconds(3);
        Assert.Equal(0, lamp.Owner.Up.Y, 0.05f);
        Assert.Equal(0.2f, lamp.Bounds.Center.Y, 0.05f);
    }

    [Fact]
    public void Bodies_may_change_or_be_destroyed_during_contact_events()
    {
        using var app = TestApp.Start();
        var floor = new SceneObject("floor").Add<MeshCollider>();
        floor.Mesh = Quad(facing: 1);
        // The quad is solid towards +Z only. This turn makes that side face up, and without it the
        // stone and the shard would not land on it.
        floor.Owner.LocalAngles = new Vector3(-90, 0, 0);
        floor.Owner.LocalScale = new Vector3(10);
        var stone = new SceneObject("stone") { Position = Vector3.UnitY };
        var shard = new SceneObject("shard") { Position = new Vector3(3, 1, 0) };
        stone.Add<MeshCollider>().Mesh = Mesh.Primitive(MeshShape.Cube);
        shard.Add<BoxCollider>();
        var body = stone.Add<RigidBody>();
        var other = shard.Add<RigidBody>();
        stone.Add<Listener>().OnNext = _ => body.DestroyNow(); // stays where it is, as a part of the scenery
        shard.Add<Listener>().OnNext = contact => contact.Own.Owner.DestroyNow();
        app.Seconds(1);
        // A destroyed object or component compares equal to null, though the variables still hold
        // references.
        Assert.True(shard == null && other == null);
        Assert.Equal(0.5f, stone.Position.Y, 0.05f);

        var cart = new SceneObject("cart");
        cart.Add<RigidBody>().Kinematic = true;
        // The stone has lost its own body, so its collider now belongs to the nearest body above
        // it, that of the cart.
        stone.SetParent(cart, Keep.World); // now a part of the cart
        var guest = Box("guest", new Vector3(0, 1.6f, 0), new Vector3(0.5f)).Owner;
        guest.Add<RigidBody>();
        for (var i = 0; i < 60; i++)
        {
            cart.Position += new Vector3(0.01f, 0, 0);
            app.Frames();
        }

        // The guest lands on the stone's top at 1 and rests at 1.25. The cart travels 0.6 in all;
        // the wide tolerance for X allows for the time before the guest lands, when nothing
        // carries it along.
        Assert.Equal(cart.Get<RigidBody>(), stone.Get<Collider>()!.Body);
        Assert.Equal(0.6f, guest.Position.X, 0.2f); // carried along
        Assert.InRange(guest.Position.Y, 1.2f, 1.3f);
    }

    /// <summary>
    /// At a mass of 1 the impulse gives a speed of 120, which is 2.4 in a step of 0.02, while the
    /// wall is only 0.02 thick. Comparing positions step by step would miss it. The bullet may
    /// bounce back, hence the low bound of -130 for one second of flight.
    /// </summary>
    [Fact]
    public void A_fast_body_does_not_pass_through_a_thin_wall()
    {
        using var app = TestApp.Start();
        Box("wall", new Vector3(5, 0, 0), new Vector3(0.02f, 4, 4));
        var bullet = Box("bullet", Vector3.Zero, new Vector3(0.05f)).Owner.Add<RigidBody>();
        bullet.Gravity = false;
        bullet.AddImpulse(new Vector3(120, 0, 0));
        app.Seconds(1);
        Assert.InRange(bullet.Owner.Position.X, -130, 5);
    }

    [Fact]
    public void Casts_return_each_collider_once_by_distance_and_include_the_latest_changes()
    {
        using var app = TestApp.Start(new AppOptions { Layers = ["Default", "Sea"] });
        var far = Box("far", new Vector3(0, 0, 10), Vector3.One);
        var near = new SceneObject("near") { Position = new Vector3(0, 0, 5) }.Add<MeshCollider>();
        near.Mesh = Quad(facing: -1);
        var area = Box("area", new Vector3(0, 0, 3), Vector3.One);
        area.Trigger = true;
        // The height of 0.1 keeps the ray off the diagonal that the quad's two triangles share.
        var ray = new Ray(new Vector3(0, 0.1f, 0), Vector3.UnitZ);
        var hits = new RayHit[4];

        Assert.Equal(2, App.Physics.CastAll(ray, hits));
        Assert.Equal(["near", "far"], hits.Take(2).Select(hit => hit.Collider.Name));
        Assert.Equal((5, -Vector3.UnitZ), (hits[0].Distance, hits[0].Normal));
        // The area lies in front of both others but is a trigger, so it counts only on request. A
        // distance of 6 then leaves near at 5 and drops far, whose front is at 9.5.
        Assert.Equal(3, App.Physics.CastAll(ray, hits, triggers: true));
        Assert.Equal(1, App.Physics.CastAll(ray, hits, distance: 6));

        // With a radius the distance is how far the centre travels until the sphere touches: 5 -
        // 0.5 = 4.5.
        Assert.True(App.Physics.Cast(ray, out var hit, radius: 0.5f));
        Assert.Equal(4.5f, hit.Distance, 0.001f);
        // A cast that starts inside a collider reports it at distance 0, with a normal against the
        // direction of the cast.
        Assert.True(App.Physics.Cast(new Ray(far.Owner.Position, Vector3.UnitZ), out hit, radius: 0.2f));
        Assert.Equal((0, -Vector3.UnitZ), (hit.Distance, hit.Normal));

        // No frame runs between these changes and the casts, so a cast has to take in a new mesh
        // or a disabled collider by itself.
        near.Mesh = Quad(facing: 1); // seen from behind
        Assert.True(App.Physics.Cast(ray, out hit));
        Assert.Equal(far, hit.Collider);
        far.Enabled = false;
        Assert.False(App.Physics.Cast(ray, out _));
    }

    [Fact]
    public void Equal_scenes_give_identical_simulations()
    {
        Assert.Equal(Fall(), Fall());

        static string Fall()
        {
            using var app = TestApp.Start();
            Box("floor", new Vector3(0, -0.5f, 0), new Vector3(20, 1, 20));
            // The boxes are staggered sideways with gaps of 0.1 in height, so the pile collapses
            // through many contacts, where a difference in the order of work would soon show.
            var boxes = Enumerable
                .Range(0, 30)
                .Select(i => Box("box", new Vector3(i % 3 * 0.3f, 1 + i * 0.6f, i % 2 * 0.2f), new Vector3(0.5f)).Owner)
                .ToArray();
            foreach (var box in boxes)
                box.Add<RigidBody>();
            app.Seconds(4);
            // The format R keeps enough digits to tell any two different floats apart, so the
            // comparison allows no tolerance.
            return string.Join(' ', boxes.Select(box => $"{box.Position.X:R} {box.Position.Y:R} {box.Rotation.W:R}"));
        }
    }

    [Fact]
    public void Forces_on_a_kinematic_body_are_not_accumulated()
    {
        using var app = TestApp.Start();
        var body = new SceneObject("gift").Add<RigidBody>();
        body.Kinematic = true;
        // Without gravity, a velocity after the switch back could only come from the force that
        // was added while the body was kinematic.
        body.Gravity = false;
        body.AddForce(new Vector3(100, 0, 0));
        app.Seconds(0.1f);

        body.Kinematic = false;
        app.Seconds(0.1f);

        Assert.Equal(Vector3.Zero, body.Velocity);
    }

    /// <summary>
    /// The box falls 1 and lands after about 0.45 seconds. With a bounce of 0.8 it leaves at about
    /// 3.5 and is near 1.14 at 0.8 seconds; without bounce it lies at 0.5, so 0.9 separates the
    /// cases. Frozen rotation keeps friction from tipping it.
    /// </summary>
    [Theory]
    [InlineData(0, 0, false, true)]
    [InlineData(1, 0, false, false)]
    [InlineData(0, 0.8f, true, true)]
    public void Friction_slows_a_body_and_bounce_throws_it_back(float friction, float bounce, bool comesBack, bool keepsSpeed)
    {
        using var app = TestApp.Start();
        Box("floor", new Vector3(0, -0.5f, 0), new Vector3(100, 1, 100));
        var body = Box("gift", new Vector3(0, 1.5f, 0), Vector3.One).Owner.Add<RigidBody>();
        body.Friction = friction;
        body.Bounce = bounce;
        body.FreezeRotation = true;
        body.Velocity = Vector3.UnitX;

        app.Seconds(0.8f);

        Assert.Equal((comesBack, keepsSpeed), (body.Owner.Position.Y > 0.9f, body.Velocity.X > 0.99f));
    }

    [Fact]
    public void Overlap_finds_the_colliders_that_reach_into_a_sphere()
    {
        using var app = TestApp.Start();
        var around = Box("around", Vector3.Zero, new Vector3(20));
        // The nearest face is at 2.8, inside the radius of 3. The corner box comes no closer than
        // (2.4, 2.4), a distance of 3.39, although its bounds overlap those of the sphere.
        var near = Box("near", new Vector3(3.3f, 0, 0), Vector3.One);
        var corner = Box("corner", new Vector3(2.9f, 2.9f, 0), Vector3.One);
        Box("trigger", Vector3.Zero, Vector3.One).Trigger = true;
        Box("other layer", Vector3.Zero, Vector3.One).Owner.Layer = 1;
        var found = new Collider[4];

        // layerSet is a mask: 1 has only the bit of layer 0, which leaves out the box on layer 1.
        // The next call takes in all layers and triggers and finds four.
        Assert.Equal([around, near], found[..App.Physics.Overlap(Vector3.Zero, 3, found, layerSet: 1)]);
        Assert.Equal(4, App.Physics.Overlap(Vector3.Zero, 3, found, triggers: true));
        // The count never exceeds the room in the span, even though three colliders match here.
        Assert.Equal(1, App.Physics.Overlap(Vector3.Zero, 3, found.AsSpan(0, 1)));

        (near.Owner.Position, corner.Owner.Position) = (corner.Owner.Position, near.Owner.Position);
        Assert.Equal([around, corner], found[..App.Physics.Overlap(Vector3.Zero, 3, found, layerSet: 1)]);
    }

    /// <summary>
    /// The position is the centre of the box. It returns the collider, so callers reach the object
    /// through Owner, and without a RigidBody the box is fixed scenery.
    /// </summary>
    private static BoxCollider Box(string name, Vector3 position, Vector3 size)
    {
        var box = new SceneObject(name) { Position = position }.Add<BoxCollider>();
        box.Size = size;
        return box;
    }

    /// <summary>Two units wide and solid only from the side that it faces: +Z for 1, -Z for -1.</summary>
    private static Mesh Quad(int facing) =>
        new()
        {
            Positions = [new(-1, -1, 0), new(1, -1, 0), new(1, 1, 0), new(-1, 1, 0)],
            Parts = { facing > 0 ? [0, 1, 2, 0, 2, 3] : [0, 2, 1, 0, 3, 2] },
        };

    private sealed class Listener : Component
    {
        public List<Contact> Contacts { get; } = [];
        public Action<Contact>? OnNext { get; set; }

        protected override void OnContact(in Contact contact)
        {
            // The contact is stored before the callback runs, so it stays on record even if the
            // callback destroys this object.
            Contacts.Add(contact);
            OnNext?.Invoke(contact);
        }
    }
}
