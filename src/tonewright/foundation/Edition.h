#pragma once

class Customization;

// Which edition a program is. Every program defines these three in one small file of its own.
namespace Edition {

// The switchboard of this edition. Customization::instance() calls this once and keeps the object.
Customization* create();

// Whether this is the monitor maker's edition.
bool isNorvik();

// Whether this is the printer maker's edition. No program is: its pages are reached by tests.
bool isTrellan();

} // namespace Edition
